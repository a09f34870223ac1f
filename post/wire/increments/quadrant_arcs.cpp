#include "post/wire/increments/quadrant_arcs.hpp"

#include "common/geometry/elements.hpp"
#include "post/engine/post_error.hpp"
#include "post/wire/wire_moves.hpp"

#include <cmath>

namespace kv {

std::vector<tpoint> quadrant_ends(const tarc& arc) {
  constexpr double quarter = pi / 2;
  const double sense = arc.radius > 0 ? 1 : -1, start = sense * arc.start_angle;
  const double end = start + std::fabs(arc_sweep(arc)), first = std::floor((start + geo_tolerance) / quarter) + 1;
  std::vector<tpoint> ends;
  for (int i = 0; i < 4 && (first + i) * quarter < end - geo_tolerance; ++i)
    ends.push_back(point_at(arc.centre, std::fabs(arc.radius), sense * (first + i) * quarter));
  ends.push_back(arc_end_points(arc).end);
  return ends;
}

std::array<telement, 5> post_entry_detour(const telement& line, double radius) {
  constexpr double middle = 1.44441, end = 1.88882;  // of the dent, in radii from the start
  if (!(element_length(line) > end * radius)) refuse(fault::first_line_too_short);
  const tsegment segment = line.segment();
  const double left = segment.angle + pi / 2, right = segment.angle - pi / 2, bend = std::acos(0.975);
  auto place = [&](double along, double across) {
    return point_at(point_at(segment.start, along * radius, segment.angle), across * radius, left);
  };
  auto arc = [&](const tpoint& centre, double from, double to) {
    telement move = line;
    move.set_kind(el_arc);
    move.set_arc({centre, normalize_angle(from), normalize_angle(to), to > from ? radius : -radius});
    return move;
  };
  return {line_like(line, segment.start, place(1, 0)), arc(place(1, -1), left, left - bend),
          arc(place(middle, 0.95), right - bend, right + bend), arc(place(end, -1), left + bend, left),
          line_like(line, place(end, 0), segment.end)};
}

}  // namespace kv
