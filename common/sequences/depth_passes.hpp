#pragma once
// The levels on which a milling path is cut, each one step below the last. Where the step doesn't divide the depth, the
// last one lies below the bottom.
#include "common/records/milling.hpp"

namespace kv {

class tdepth_passes {
 public:
  // False for a depth of more passes than anyone cuts. `from_top`: one more pass comes first, on the top itself. A
  // level within `reached` of the bottom is the last.
  [[nodiscard]] bool plan(const tmilling_levels& levels, const tmilling_tool& tool, bool from_top = false,
                          double reached = 1e-5);
  void begin_next() { ++pass_; }
  bool more() const { return pass_ < count_; }
  int count() const { return count_; }

  double top() const { return top_; }
  double start() const { return start_; }  // one step above the first level
  double bottom() const { return bottom_; }
  double step() const { return step_; }  // the whole depth for a tool without a step
  double level() const { return start_ - pass_ * step_; }

 private:
  double top_ = 0, start_ = 0, bottom_ = 0, step_ = 0;
  int pass_ = 0, count_ = 1;
};

}  // namespace kv
