#include "common/geometry/scalar.hpp"

#include <cmath>
#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(scalar, inverse_functions_tolerate_what_lies_beyond_one) {
  for (double x : {-0.9, -0.3, -0.0001, 0.2, 0.99}) {
    EXPECT_NEAR(arcsin(x), std::asin(x), 1e-12);
    EXPECT_NEAR(arccos(x), std::acos(x), 1e-12);
  }
  EXPECT_EQ(arcsin(1 + 0.8e-5), pi / 2);
  EXPECT_EQ(arcsin(-1 + 0.8e-5), -pi / 2);
  EXPECT_LT(arcsin(1 - 1.2e-5), pi / 2);
  EXPECT_NEAR(arccos(1 + 1e-12), 0, 1e-5);
  EXPECT_EQ(arccos(-0.8e-5), pi / 2);
  EXPECT_GT(arccos(-1.2e-5), pi / 2);
}

TEST(scalar, power_of_nearly_nothing_is_nothing) {
  EXPECT_EQ(power(2, 3), 8);
  EXPECT_EQ(power(0.8e-5, -1), 0);
  EXPECT_NEAR(power(1.2e-5, -1), 1 / 1.2e-5, 1e-6);
}

TEST(scalar, quadratic_roots_come_in_order) {
  const struct {
    double a, b, c;
    troots roots;
  } cases[] = {
      {1, -3, 2, {2, 2, 1}},     {-1, 3, -2, {2, 1, 2}},    {1, 3, 2, {2, -1, -2}},    {0, 2, -4, {1, 2, 2}},
      {1, 0, 1, {0, 0, 0}},      {0, 0, 5, {0, 0, 0}},      {1, -2, 1, {1, 1, 1}},     {1, 0, -0.2e-5, {1, 0, 0}},
      {1, 0, 0.2e-5, {1, 0, 0}}, {1, 0, 0.3e-5, {0, 0, 0}}, {1, -0.0, -4, {2, 2, -2}},
  };
  for (const auto& [a, b, c, expected] : cases) {
    const troots roots = solve_quadratic(a, b, c);
    EXPECT_EQ(roots.count, expected.count) << a << ' ' << b << ' ' << c;
    EXPECT_NEAR(roots.x1, expected.x1, 1e-12) << a << ' ' << b << ' ' << c;
    EXPECT_NEAR(roots.x2, expected.x2, 1e-12) << a << ' ' << b << ' ' << c;
  }
}

TEST(scalar, a_small_root_beside_a_large_one_keeps_its_digits) {
  const troots roots = solve_quadratic(1, -1e9, 1);
  EXPECT_DOUBLE_EQ(roots.x1, 1e9);
  EXPECT_DOUBLE_EQ(roots.x2, 1e-9);
}

}  // namespace
}  // namespace kv
