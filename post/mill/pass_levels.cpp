#include "post/mill/pass_levels.hpp"

#include "post/engine/number_text.hpp"
#include "post/engine/post_error.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

void tdepth_passes::plan(const tmilling_levels& levels, const tmilling_tool& tool, bool from_top, double reached) {
  constexpr double most_passes = 10000;
  start_ = top_ = levels.top, bottom_ = levels.bottom;
  pass_ = 0, count_ = 1;
  // The record's 4-byte real doesn't add up to the depth.
  step_ = round_to(tool.pass_depth, 3);
  if (step_ <= 0) step_ = top_ - bottom_;
  else if (from_top) start_ += step_;
  if (tool.own_heights || step_ == 0) return;
  double passes = std::ceil((start_ - bottom_ - reached) / step_);
  if (!(passes <= most_passes)) refuse(fault::value_out_of_range);
  count_ = static_cast<int>(std::max(passes, 1.0));
}

}  // namespace kv
