#include "common/geometry/matrices.hpp"

#include <cmath>

namespace kv {
namespace {

template <std::size_t size>
tmatrix<size> diagonal(float d) {
  tmatrix<size> m;
  for (std::size_t i = 0; i < size; ++i) m[i][i] = d;
  return m;
}

template <std::size_t size>
tmatrix<size> product(const tmatrix<size>& a, const tmatrix<size>& b) {
  tmatrix<size> m;
  for (std::size_t i = 0; i < size; ++i)
    for (std::size_t j = 0; j < size; ++j)
      for (std::size_t k = 0; k < size; ++k) m[i][j] += a[i][k] * b[k][j];
  return m;
}

// Turns the plane of two axes, from the first towards the second.
tmat3 rotation(std::size_t first, std::size_t second, float angle) {
  tmat3 m = mat3_identity();
  m[first][first] = m[second][second] = std::cos(angle);
  m[second][first] = std::sin(angle);
  m[first][second] = -m[second][first];
  return m;
}

}  // namespace

float vec3_length(const tvec3& v) { return std::sqrt(vec3_dot(v, v)); }
float vec3_distance(const tvec3& a, const tvec3& b) { return vec3_length(vec3_difference(a, b)); }

tvec3 vec3_normalize(const tvec3& v) {
  const float length = vec3_length(v);
  if (length == 0) return v;
  return {v.x / length, v.y / length, v.z / length};
}

tplane_normal plane_normal(const tvec3& p1, const tvec3& p2, const tvec3& p3) {
  const tvec3 n = vec3_cross(vec3_difference(p1, p2), vec3_difference(p2, p3));
  return {n, std::fabs(n.x) + std::fabs(n.y) + std::fabs(n.z) < 1e-5f};
}

tmat3 mat3_diagonal(float d) { return diagonal<3>(d); }
tmat4 mat4_diagonal(float d) { return diagonal<4>(d); }
tmat3 mat3_identity() { return diagonal<3>(1); }
tmat4 mat4_identity() { return diagonal<4>(1); }

tmat3 mat3_rotation_x(float angle) { return rotation(1, 2, angle); }
tmat3 mat3_rotation_y(float angle) { return rotation(2, 0, angle); }
tmat3 mat3_rotation_z(float angle) { return rotation(0, 1, angle); }

tmat3 mat3_mul(const tmat3& a, const tmat3& b) { return product(a, b); }
tmat4 mat4_mul(const tmat4& a, const tmat4& b) { return product(a, b); }

tvec3 mat3_mul_vec(const tmat3& m, const tvec3& v) {
  const auto along = [&](std::size_t i) { return m[i][0] * v.x + m[i][1] * v.y + m[i][2] * v.z; };
  return {along(0), along(1), along(2)};
}

tvec3 mat4_mul_vec(const tmat4& m, const tvec3& v) {
  const auto along = [&](std::size_t i) { return m[i][0] * v.x + m[i][1] * v.y + m[i][2] * v.z + m[i][3]; };
  return {along(0), along(1), along(2)};
}

}  // namespace kv
