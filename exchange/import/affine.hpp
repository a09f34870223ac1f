#pragma once
// A 2 × 3 matrix: scales, mirrors, turns and moves the plane.
#include "common/records/plane_figures.hpp"

#include <cmath>

namespace kv {

struct taffine {
  tpoint x_axis{1, 0}, y_axis{0, 1}, origin;  // where these come to lie

  constexpr tpoint way(const tpoint& v) const { return v.x * x_axis + v.y * y_axis; }
  constexpr tpoint operator()(const tpoint& p) const { return way(p) + origin; }
  constexpr bool mirrors() const { return cross(x_axis, y_axis) < 0; }
};

// What the inner one does comes first.
constexpr taffine operator*(const taffine& outer, const taffine& inner) {
  return {outer.way(inner.x_axis), outer.way(inner.y_axis), outer(inner.origin)};
}

constexpr taffine moved_by(const tpoint& way) { return {.origin = way}; }

// Scales along the axes, then turns counter-clockwise, then moves the origin to a point.
inline taffine scaled_and_turned(double x_scale, double y_scale, double angle, const tpoint& origin) {
  const double cosine = std::cos(angle), sine = std::sin(angle);
  return {x_scale * tpoint{cosine, sine}, y_scale * tpoint{-sine, cosine}, origin};
}

}  // namespace kv
