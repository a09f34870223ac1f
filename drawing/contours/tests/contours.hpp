#pragma once
// Contours for tests.
#include "drawing/tests/elements.hpp"

#include <cstddef>
#include <gtest/gtest.h>
#include <span>
#include <vector>

namespace kv {

// Lines from corner to corner.
inline std::vector<telement> polyline(const std::vector<tpoint>& corners) {
  std::vector<telement> lines;
  for (std::size_t i = 1; i < corners.size(); ++i) lines.push_back(line(corners[i - 1], corners[i]));
  return lines;
}
inline std::vector<telement> polygon(std::vector<tpoint> corners) {
  corners.push_back(corners.front());
  return polyline(corners);
}

// Each element starts where the one before ends.
inline void expect_connected(std::span<const telement> contour) {
  for (std::size_t i = 1; i < contour.size(); ++i)
    EXPECT_LT(point_distance(element_end_point(contour[i - 1]), element_start_point(contour[i])), 1e-5) << i;
}

}  // namespace kv
