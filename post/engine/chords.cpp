#include "post/engine/chords.hpp"

#include <cmath>

namespace kv {

bool is_too_flat(const tarc& arc) { return std::fabs(arc.radius) >= radius_limit; }

bool is_too_flat(const telement& move) { return move.kind() == el_arc && is_too_flat(move.arc()); }

tchord_steps flat_arc_steps(const tarc& arc, double tolerance) {
  constexpr double most = 100'000;
  const double sweep = arc_sweep(arc), longest_step = std::sqrt(8 * tolerance / std::fabs(arc.radius));
  const double count = std::fmax(std::fmin(std::ceil(std::fabs(sweep) / longest_step), most), 1);
  return {static_cast<int>(count), sweep / count};
}

telement line_like(const telement& move, const tpoint& start, const tpoint& end) {
  telement line = move;
  line.set_kind(el_segment);
  line.set_segment({start, end, direction_from(start, end)});
  return line;
}

telement chord_between(const telement& arc_record, double from, double to) {
  const tarc arc = arc_record.arc();
  const double radius = std::fabs(arc.radius);
  return line_like(arc_record, point_at(arc.centre, radius, from), point_at(arc.centre, radius, to));
}

telement chord_of(const telement& move, int i, int count) {
  if (move.kind() != el_segment && move.kind() != el_arc) return move;
  return line_like(move, element_point_at(move, (i - 1.0) / count), element_point_at(move, 1.0 * i / count));
}

}  // namespace kv
