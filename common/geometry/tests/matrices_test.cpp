#include "common/geometry/matrices.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

constexpr float quarter = 1.57079633f;

void expect_near(const tvec3& a, const tvec3& b) {
  EXPECT_LT(vec3_distance(a, b), 1e-6f) << a.x << ' ' << a.y << ' ' << a.z;
}

TEST(matrices, a_quarter_turn_takes_each_axis_to_the_next) {
  const tvec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
  expect_near(mat3_mul_vec(mat3_rotation_x(quarter), y), z);
  expect_near(mat3_mul_vec(mat3_rotation_y(quarter), z), x);
  expect_near(mat3_mul_vec(mat3_rotation_z(quarter), x), y);
  EXPECT_EQ(vec3_cross(x, y), z);
}

TEST(matrices, the_right_factor_acts_first) {
  tmat3 m = mat3_rotation_x(quarter);
  m = mat3_mul(m, mat3_rotation_z(quarter));
  expect_near(mat3_mul_vec(m, {1, 0, 0}), {0, 0, 1});

  tmat4 move = mat4_identity();
  move[0][3] = 1, move[1][3] = 2, move[2][3] = 3;
  expect_near(mat4_mul_vec(move, {}), {1, 2, 3});
  expect_near(mat4_mul_vec(mat4_mul(mat4_diagonal(2), move), {}), {2, 4, 6});
}

TEST(matrices, vectors_without_direction) {
  EXPECT_EQ(vec3_normalize({}), tvec3{});
  expect_near(vec3_normalize({3, 0, 4}), {0.6f, 0, 0.8f});
  EXPECT_TRUE(plane_normal({0, 0, 0}, {1, 1, 1}, {3, 3, 3}).degenerate);
  const tplane_normal floor = plane_normal({0, 0, 5}, {2, 0, 5}, {2, 3, 5});
  EXPECT_FALSE(floor.degenerate);
  EXPECT_EQ(floor.normal, (tvec3{0, 0, 6}));
}

}  // namespace
}  // namespace kv
