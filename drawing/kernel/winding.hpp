#pragma once
// The winding of anything that runs along a closed contour.
#include "common/geometry/foundations.hpp"
#include "drawing/kernel/closure.hpp"

#include <cmath>

namespace kv {

// What the winding of a contour needs to know of one of its elements.
struct tcourse {
  double start_direction = 0, end_direction = 0;  // by whole turns more or less
  double sweep = 0, radius = 0;                   // 0 for a segment
};

// The turn from one element to the next. Where the path turns straight back, the side on which it comes back decides.
inline double turn_between(const tcourse& a, const tcourse& b) {
  const double turn = normalize_angle(b.start_direction - a.end_direction);
  if (pi - std::abs(turn) > geo_tolerance) return turn;
  const auto curvature = [](double radius) { return sign_tol(radius) == 0 ? 0 : 1 / radius; };
  return curvature(a.radius) + curvature(b.radius) > geo_tolerance ? -pi : pi;
}

// As is_closed_contour.
template <class List, class Course>
int winding_of(const List& closed, twinding winding, Course course_of) {
  if (winding == twinding::ignored) return 1;
  double turning = 0;
  tcourse before = course_of(closed.back());
  for (const auto& element : closed) {
    const tcourse course = course_of(element);
    turning += turn_between(before, course) + course.sweep;
    before = course;
  }
  constexpr double one_degree = pi / 180;
  if (winding == twinding::sign) return sign_tol(turning);
  if (std::abs(turning - 2 * pi) < one_degree) return 1;
  return std::abs(turning + 2 * pi) < one_degree ? -1 : -2;
}

}  // namespace kv
