#include "post/mill/chords.hpp"

#include "common/geometry/elements.hpp"

#include <cmath>

namespace kv {

telement chord_of(const telement& arc_record, double from, double to) {
  tarc arc = arc_record.arc();
  tpoint start = point_at(arc.centre, std::fabs(arc.radius), from);
  tpoint end = point_at(arc.centre, std::fabs(arc.radius), to);
  telement chord = arc_record;
  chord.set_kind(sgret);
  chord.set_segment({start, end, direction_from(start, end)});
  return chord;
}

}  // namespace kv
