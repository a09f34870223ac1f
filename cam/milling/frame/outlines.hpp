#pragma once
// Contours that one command outlines, each in a path of its own.
#include "common/geometry/box_tree.hpp"
#include "drawing/document/object.hpp"

#include <functional>
#include <map>
#include <span>
#include <utility>
#include <vector>

namespace kv {

class toutlines {
 public:
  explicit toutlines(std::span<tdrawing_object* const> contours);
  // Those whose boxes meet one.
  std::vector<const tdrawing_object*> near(const tbox& box) const;
  // What holds for one of them where the tool needs so much room. It is found out once for all paths.
  bool recall(const tdrawing_object& contour, double room, const std::function<bool()>& find_out) const;

 private:
  struct toutline {
    const tdrawing_object* contour;
    tbox box;
  };
  static std::vector<toutline> boxed(std::span<tdrawing_object* const> contours);

  std::vector<toutline> outlines_;
  tbox_tree tree_;
  mutable std::map<std::pair<const tdrawing_object*, double>, bool> known_;
};

}  // namespace kv
