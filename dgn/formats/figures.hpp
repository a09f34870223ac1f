#pragma once
// Lines, rows of points, ellipses and arcs have the same fields in both versions; only their numbers are written
// differently. `Numbers` is a tbyte_reader that knows how.
#include "dgn/design.hpp"

#include <cmath>

namespace kv::dgn {

template <class Numbers>
tpoints read_points(Numbers& in, std::size_t count, bool three_d) {
  tpoints points(in.holds(count, (three_d ? 3 : 2) * Numbers::coordinate_size) ? count : 0);
  for (tvector& point : points) point = {in.coordinate(), in.coordinate(), three_d ? in.coordinate() : 0};
  return points;
}

template <class Numbers>
tellipse read_ellipse(Numbers& in, tellipse round, bool three_d) {
  round.primary = in.real();
  round.secondary = in.real();
  if (three_d) {
    round.quaternion = {in.fraction(), in.fraction(), in.fraction(), in.fraction()};
  } else {
    round.rotation = in.angle();
    round.quaternion = {std::cos(round.rotation / 2), 0, 0, -std::sin(round.rotation / 2)};
  }
  round.centre = {in.real(), in.real(), three_d ? in.real() : 0};
  return round;
}

// From the start of the element's own data. Other types are left as they are.
template <class Numbers>
void read_figure(Numbers& in, tdesign_element& element) {
  const int type = element.type;
  if (type == line) element.data = read_points(in, 2, element.three_d);
  if (type == line_string || type == shape || type == curve || type == spline_poles)
    element.data = read_points(in, in.count(), element.three_d);
  if (type == ellipse) element.data = read_ellipse(in, {}, element.three_d);
  if (type == arc) element.data = read_ellipse(in, {.start = in.angle(), .sweep = in.sweep()}, element.three_d);
}

}  // namespace kv::dgn
