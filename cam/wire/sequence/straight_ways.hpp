#pragma once
// The straight ways on which a wire that stays in cuts from one operation to the next, and the parts that it spoils.
#include "common/geometry/box_tree.hpp"
#include "drawing/document/document.hpp"

#include <array>
#include <string>
#include <vector>

namespace kv {

inline constexpr int way_cuts_part = 489;

// Takes what happens in the order of the program.
class tstraight_ways {
 public:
  // In the plane of the paths, and in that of their second objects.
  using tway = std::array<tsegment, 2>;
  void cut(const tway& way);
  // The wire cuts along a path.
  void machine() { stops_before_end_ = stops_; }
  // The machine waits, and whatever has come off is taken away.
  void stop() { ++stops_; }
  // Each path once, behind its last cut.
  void finish(tdrawing_object& path) { finished_.push_back({&path, stops_before_end_}); }

  // The names of their operations, when all are finished.
  std::vector<std::string> spoilt_parts() const;

 private:
  struct tcut_way {
    tbox box;
    tway planes;
    int stops = 0;  // before it
  };
  struct tfinished {
    tdrawing_object* path = nullptr;
    int stops = 0;  // before its end: a punch is there until the next one
  };
  bool is_spoilt(const tfinished& part, const tbox_tree& boxes) const;

  std::vector<tcut_way> ways_;
  std::vector<tfinished> finished_;
  int stops_ = 0, stops_before_end_ = 0;
};

}  // namespace kv
