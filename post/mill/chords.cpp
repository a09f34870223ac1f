#include "post/mill/chords.hpp"

#include "common/geometry/elements.hpp"
#include "common/records/milling.hpp"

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

telement in_plane(telement record) {
  tipo_elem_traj kind = record.kind();
  if (is_milling_move(record)) record.set_kind(kind == accir || kind == ac3d || kind == espi ? accir : sgret);
  return record;
}

}  // namespace kv
