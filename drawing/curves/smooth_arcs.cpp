#include "drawing/curves/smooth_arcs.hpp"

#include "common/geometry/arcs.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

namespace {

constexpr tpoint left_of(const tpoint& way) { return {-way.y, way.x}; }

void append_segment(tsmooth_arcs& arcs, const tpoint& from, const tpoint& to) {
  if (!same_point(from, to)) arcs.append(segment_element(segment_between(from, to)));
}

void append_arc(tsmooth_arcs& arcs, const tarc& arc, const tpoint& from, const tpoint& to, double max_radius) {
  if (std::abs(arc.radius) > max_radius) append_segment(arcs, from, to);
  else if (std::abs(arc.radius * arc_sweep(arc)) >= geo_tolerance) arcs.append(arc_element(arc));
}

// Both turn the same way.
tsmooth_arcs two_arcs(const tdirected& a, const tdirected& middle, const tdirected& b, double max_radius) {
  constexpr double smallest = 0.001;
  const tpoint first = left_of(a.way) - left_of(middle.way), second = left_of(middle.way) - left_of(b.way);
  const tpoint chord = b.point - a.point;
  const double scale = cross(first, second), side = cross(a.way, middle.way) > 0 ? 1 : -1;
  const double radius_a = cross(chord, second) / scale, radius_b = cross(first, chord) / scale;
  const bool same_turn = side * cross(middle.way, b.way) > 0 && side * cross(a.way, b.way) > 0;
  if (!same_turn || !(side * radius_a > smallest) || !(side * radius_b > smallest)) return {};
  const tpoint centre_a = a.point + radius_a * left_of(a.way), centre_b = b.point + radius_b * left_of(b.way);
  const tpoint joint = centre_a - radius_a * left_of(middle.way);
  tsmooth_arcs arcs;
  const auto append = [&](const tpoint& centre, double radius, const tpoint& from, const tpoint& to) {
    append_arc(arcs, {centre, direction_from(centre, from), direction_from(centre, to), radius}, from, to, max_radius);
  };
  append(centre_a, radius_a, a.point, joint);
  append(centre_b, radius_b, joint, b.point);
  return arcs;
}

}  // namespace

tsmooth_arcs smooth_arcs(const tdirected& a, const tdirected& middle, const tdirected& b, double max_radius) {
  constexpr double parallel = 0.001, uneven = 0.01;
  tsmooth_arcs arcs;
  const double turn = cross(a.way, b.way);
  if (std::min({std::abs(turn), std::abs(cross(a.way, middle.way)), std::abs(cross(middle.way, b.way))}) <= parallel) {
    append_segment(arcs, a.point, b.point);
    return arcs;
  }
  // How far from either end the normals meet.
  const tpoint chord = b.point - a.point;
  const double from_a = cross(chord, left_of(b.way)) / turn, from_b = cross(chord, left_of(a.way)) / turn;
  if (sign_tol(from_a) * sign_tol(from_b) <= 0) return {};
  if (std::abs(from_a / from_b - 1) > uneven) return two_arcs(a, middle, b, max_radius);
  const double angle = angle_between(a.angle(), b.angle());
  arcs_through_two_points_with_angle(a.point, b.point, from_a > 0 ? -angle : angle);
  append_arc(arcs, geo_construction[from_a > 0 ? 2 : 1].arc(), a.point, b.point, max_radius);
  return arcs;
}

}  // namespace kv
