#include "drawing/construction/snap.hpp"

#include "common/geometry/intersections.hpp"

namespace kv {
namespace {

bool is_curve(const telement& e) { return kind_class(e) == accir || e.kind() == trcir; }

// Within their extents.
tmeeting meeting_of(const telement& a, const telement& b) {
  const bool whole_a = a.kind() == trcir, whole_b = b.kind() == trcir;
  if (kind_class(a) == sgret && kind_class(b) == sgret) return segments_meeting(a.segment(), b.segment());
  if (kind_class(a) == sgret && is_curve(b)) return segment_arc_meeting(a.segment(), b.arc(), false, whole_b);
  if (is_curve(a) && kind_class(b) == sgret) return meeting_of(b, a);
  if (is_curve(a) && is_curve(b)) return arcs_meeting(a.arc(), b.arc(), whole_a, whole_b);
  return {};
}

// Of two equally near, the first.
tpoint nearer(const tpoint& click, const tpoint& first, const tpoint& second) {
  return is_shorter(point_distance(click, second), point_distance(click, first)) ? second : first;
}

}  // namespace

std::optional<tinter_item> pick_item(tgraphic_view& view, const tpoint& click, tmodificador modifier,
                                     const tpick_options& options) {
  if (!view.pick_elements(click, options)) return {};
  if (modifier == mod_inters && view.pick_count() < 2) return {};
  const tpick_entry nearest = view.picked_element(1);
  return tinter_item{.kind = ind_relativo,
                     .element = nearest.element,
                     .second = view.picked_element(2).element,
                     .object_id = nearest.object->id(),
                     .element_index = nearest.element_index,
                     .pick_point = nearest.click};
}

std::optional<tpoint> snap_point(tmodificador modifier, const tinter_item& pick) {
  const telement& e = pick.element;
  if (modifier == mod_nulo || !is_figure(e)) return {};
  if (e.kind() == trpon) return e.point();
  if (modifier == mod_inters) {
    const auto points = meeting_of(e, pick.second).points;
    if (points.empty()) return {};
    return nearer(pick.pick_point, points[0], points[points.count() - 1]);
  }
  if (e.kind() == trcir || (kind_class(e) == accir && modifier == mod_pcentro)) return e.arc().centre;
  if (modifier == mod_pfinal) return nearer(pick.pick_point, element_end_point(e), element_start_point(e));
  return element_midpoint(e);
}

}  // namespace kv
