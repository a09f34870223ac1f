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
  void machine() { stops_before_end_ = stops_, angle_ = next_angle_; }
  // The machine waits, and whatever has come off is taken away.
  void stop() { ++stops_; }
  // The rotary table turns when the wire has come to the next path.
  void turn(float angle) { next_angle_ = angle; }
  // A path behind its last cut, which may come again at another angle of the table.
  void finish(tdrawing_object& path);

  // The names of their operations, when all are finished.
  std::vector<std::string> spoilt_parts() const;

 private:
  struct tcut_way {
    tbox box;
    tway planes;
    int stops = 0;  // before it
    float angle = 0;
  };
  struct tfinished {
    tdrawing_object* path = nullptr;
    int stops = 0;  // before its end: a punch is there until the next one
    float angle = 0;
  };
  bool is_spoilt(const tfinished& part, const tbox_tree& boxes) const;

  std::vector<tcut_way> ways_;
  std::vector<tfinished> finished_;
  int stops_ = 0, stops_before_end_ = 0;
  float angle_ = 0, next_angle_ = 0;  // of the table
};

}  // namespace kv
