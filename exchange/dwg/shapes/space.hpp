#pragma once
// Ways and coordinate systems in space.
#include "drawing/curves/spline.hpp"

#include <cmath>

namespace kv::dwg {

constexpr tpoint3 operator+(const tpoint3& a, const tpoint3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr tpoint3 operator-(const tpoint3& a, const tpoint3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr tpoint3 operator*(double factor, const tpoint3& a) { return {factor * a.x, factor * a.y, factor * a.z}; }
constexpr double dot(const tpoint3& a, const tpoint3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr tpoint3 cross(const tpoint3& a, const tpoint3& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline double length(const tpoint3& way) { return std::sqrt(dot(way, way)); }

inline constexpr tpoint3 world_x{1, 0, 0}, world_y{0, 1, 0}, world_z{0, 0, 1};

// The z axis for a way without length.
inline tpoint3 unit(const tpoint3& way) {
  const double size = length(way);
  return size > 1e-9 ? tpoint3{way.x / size, way.y / size, way.z / size} : world_z;
}

// As taffine, in space.
struct tsystem {
  tpoint3 x_axis = world_x, y_axis = world_y, z_axis = world_z, origin;

  constexpr tpoint3 way(const tpoint3& v) const { return v.x * x_axis + v.y * y_axis + v.z * z_axis; }
  constexpr tpoint3 operator()(const tpoint3& p) const { return way(p) + origin; }
};

constexpr tsystem operator*(const tsystem& outer, const tsystem& inner) {
  return {outer.way(inner.x_axis), outer.way(inner.y_axis), outer.way(inner.z_axis), outer(inner.origin)};
}

// Flat entities tell their coordinates in a system that follows from their normal alone.
inline tsystem own_system(const tpoint3& normal) {
  constexpr double near_the_pole = 1.0 / 64;
  const tpoint3 z = unit(normal);
  const tpoint3 x = unit(cross(std::abs(z.x) < near_the_pole && std::abs(z.y) < near_the_pole ? world_y : world_z, z));
  return {x, cross(z, x), z};
}

}  // namespace kv::dwg
