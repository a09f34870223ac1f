#include "common/sequences/depth_passes.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

bool tdepth_passes::plan(const tmilling_levels& levels, const tmilling_tool& tool, bool from_top, double reached) {
  constexpr double most_passes = 10000;
  start_ = top_ = levels.top, bottom_ = levels.bottom;
  pass_ = 0, count_ = 1;
  // The record's 4-byte real doesn't add up to the depth.
  step_ = std::round(double{tool.pass_depth} * 1000) / 1000;
  if (!std::isfinite(step_)) return false;
  if (step_ <= 0) step_ = top_ - bottom_;
  else if (from_top) start_ += step_;
  if (tool.own_heights || step_ == 0) return true;
  double passes = std::ceil((start_ - bottom_ - reached) / step_);
  if (!(passes <= most_passes)) return false;
  count_ = static_cast<int>(std::max(passes, 1.0));
  return true;
}

}  // namespace kv
