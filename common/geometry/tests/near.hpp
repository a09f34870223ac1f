#pragma once
// Comparisons for geometry: points by distance, directions modulo a turn.
#include "common/geometry/foundations.hpp"

#include <gtest/gtest.h>

namespace kv {

inline constexpr double exactly = 1e-9;

inline void expect_point(const tpoint& actual, const tpoint& expected, double within = exactly) {
  EXPECT_LT(std::hypot(actual.x - expected.x, actual.y - expected.y), within)
      << "(" << actual.x << ", " << actual.y << ") instead of (" << expected.x << ", " << expected.y << ")";
}

inline void expect_direction(double actual, double expected, double within = exactly) {
  EXPECT_LT(std::abs(std::remainder(actual - expected, 2 * pi)), within) << actual << " instead of " << expected;
}

inline void expect_points(const tgeo_results<tpoint, 2>& actual, std::initializer_list<tpoint> expected,
                          double within = exactly) {
  ASSERT_EQ(actual.count(), static_cast<int>(expected.size()));
  for (int i = 0; const tpoint& point : expected) expect_point(actual[i++], point, within);
}

}  // namespace kv
