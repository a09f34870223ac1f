#pragma once
// The steps of a fixed cycle while they are edited, with the holes, which know the steps that leave them out. Steps
// count from 0 here.
#include "cam/holes/cycle_steps.hpp"
#include "cam/tools/mill_tool.hpp"
#include "common/records/hole_table.hpp"

namespace kv {

inline constexpr int cycle_help = 2108;

struct tcycle_plan {
  std::string name;
  std::uint8_t colour = 0;
  std::vector<tcycle_step> steps;
  std::vector<thole_def> holes;  // with their pitches in millimetres

  int count() const { return static_cast<int>(steps.size()); }
  bool full() const { return count() >= most_cycle_steps; }

  void insert(int place, const tcycle_step&);
  void remove(int step);
  void exchange(int step, int other);
  // False when the list is full or has that tool already.
  bool add_tool_step(const tmill_tool&);
};

void leave_out(thole_def&, int step, bool left_out);
inline bool is_left_out(const thole_def& hole, int step) { return step_excluded(hole.excluded_steps, step + 1); }

tcycle_step step_of(const tmill_tool&);
// Whether the step gives the hole its size, or a thread its core.
bool fits_exactly(const tcycle_step&, const thole_def&);
// Whether the operator may choose to leave the hole out of the step.
bool may_leave_out(const tcycle_step&, const thole_def&);
// What no step makes yet: drilled holes, then threads, each after the drilling of its core, then bores.
std::vector<thole_def> open_needs(const tcycle_plan&);

}  // namespace kv
