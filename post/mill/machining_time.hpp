#pragma once
// The time of what a program adds to the moves of the sequence: positioning, plunging, tool changes.
#include "common/records/milling.hpp"

namespace kv {

class tmachining_time {
 public:
  float minutes() const { return minutes_; }
  void time_reset() { minutes_ = 0; }

  // How often a control runs the blocks of a loop over the depth passes.
  void time_set_repeat(const tmilling_tool& tool, const tmilling_levels& levels);

  void time_add_tool_change() { minutes_ += 1.0f / 6; }
  // A straight move that starts from a stand, at millimetres a minute.
  void time_add_move(double feed, const tposition& from, const tposition& to, bool in_loop = false);

 private:
  float minutes_ = 0;
  double repeat_count_ = 1;
};

}  // namespace kv
