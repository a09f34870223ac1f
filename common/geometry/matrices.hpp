#pragma once
// Vectors and matrices of the 3D view, the heights of elements and the simulation, in single precision. Matrices stand
// row by row, in memory as in drawing files; angles are radians.
#include "common/records/plane_figures.hpp"

#include <array>
#include <cstddef>

namespace kv {

struct tvec3 {
  float x = 0, y = 0, z = 0;
  friend bool operator==(const tvec3&, const tvec3&) = default;
};

template <std::size_t size>
struct tmatrix {
  std::array<std::array<float, size>, size> rows{};
  constexpr auto& operator[](std::size_t row) { return rows[row]; }
  constexpr const auto& operator[](std::size_t row) const { return rows[row]; }
  friend bool operator==(const tmatrix&, const tmatrix&) = default;
};
using tmat3 = tmatrix<3>;
using tmat4 = tmatrix<4>;  // the last column moves

constexpr tvec3 vec3_make(float x, float y, float z) { return {x, y, z}; }
constexpr tvec3 vec3_from_point(const tpoint& point, float z) {
  return {static_cast<float>(point.x), static_cast<float>(point.y), z};
}
// From a to b.
constexpr tvec3 vec3_difference(const tvec3& a, const tvec3& b) { return {b.x - a.x, b.y - a.y, b.z - a.z}; }
constexpr float vec3_dot(const tvec3& a, const tvec3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr tvec3 vec3_cross(const tvec3& a, const tvec3& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
float vec3_length(const tvec3& v);
float vec3_distance(const tvec3& a, const tvec3& b);
// The vector of length 1; the zero vector stays.
tvec3 vec3_normalize(const tvec3& v);

struct tplane_normal {
  tvec3 normal;
  bool degenerate = false;  // the points span no plane
};
// Its length is twice the area of the triangle.
tplane_normal plane_normal(const tvec3& p1, const tvec3& p2, const tvec3& p3);

constexpr tmat3 mat3_zero() { return {}; }
constexpr tmat4 mat4_zero() { return {}; }
tmat3 mat3_diagonal(float d);
tmat4 mat4_diagonal(float d);
tmat3 mat3_identity();
tmat4 mat4_identity();
tmat3 mat3_rotation_x(float angle);
tmat3 mat3_rotation_y(float angle);
tmat3 mat3_rotation_z(float angle);

// a × b: what b does comes first.
tmat3 mat3_mul(const tmat3& a, const tmat3& b);
tmat4 mat4_mul(const tmat4& a, const tmat4& b);
tvec3 mat3_mul_vec(const tmat3& m, const tvec3& v);
// Turned, scaled and moved.
tvec3 mat4_mul_vec(const tmat4& m, const tvec3& v);

}  // namespace kv
