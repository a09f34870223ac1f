#include "drawing/document/equal_passes.hpp"

#include "common/geometry/foundations.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

void depth_passes(double bottom, double& top, tparameters& milling) {
  constexpr std::size_t at = 64;
  constexpr double smallest = 0.0005;  // what is not rounded to 0
  const double depth = std::abs(top - bottom), largest = milling.get<double>(at);
  // One pass where there is no depth to divide by.
  const double pass = largest >= smallest ? std::min(largest, depth) : depth;
  double passes = pass > 0 ? std::max(std::trunc(depth / pass), 1.0) : 1;
  if (depth > passes * pass + geo_tolerance) ++passes;
  const double even = std::round(depth / passes * 1000) / 1000;
  milling.put<double>(at, even);
  top = bottom + passes * even;
}

}  // namespace kv
