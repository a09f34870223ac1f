// Points, segments and arcs. A circle is the whole of an arc.
#include "common/geometry/arcs.hpp"
#include "common/geometry/constructions.hpp"
#include "common/geometry/intersections.hpp"
#include "drawing/construction/rows.hpp"

namespace kv::construction {
namespace {

using namespace operand;
using O = const toperands&;

// Where nothing tells the ends of an arc, it takes three quarters of its circle.
constexpr double open_end = -pi / 2;

tarc arc_of(O o, int i) {
  tarc result = o.arc(i);
  if (o.is_circle(i)) result = {result.centre, 0, open_end, result.radius};
  return result;
}

void arcs_between_angles(O o) {
  arcs_from_centre_and_angles(o.point(0), normalize_angle(o.value(1)), normalize_angle(o.value(2)), o.size(3));
}

}  // namespace

const trows& point_rows() {
  static const trows rows{
      {{point}, [](O o) { answer(o.element(0)); }},
      {{segment}, [](O o) { nearest_segment_end(o.segment(0), o.pick(0)); }},
      {{arc}, [](O o) { arc_key_points(o.arc(0), o.pick(0)); }},
      {{point, point}, [](O o) { answer(point_element(middle_of(o.point(0), o.point(1)))); }},
      {{point, angle, distance},
       [](O o) {
         polar_offset_point(o.point(0), {o.value(2), o.value(1)});
       }},
      {{point, vector}, [](O o) { polar_offset_point(o.point(0), o.way(1)); }},
      {{point, segment}, [](O o) { project_point_on_segment(o.point(0), o.segment(1), o.extend); }},
      {{point, curve}, [](O o) { project_point_on_arc(o.point(0), o.arc(1), o.whole(1)); }},
      {{segment, segment}, [](O o) { intersect_segments(o.segment(0), o.segment(1), o.extend, o.extend); }},
      {{segment, curve}, [](O o) { intersect_segment_arc(o.segment(0), o.arc(1), o.extend, o.whole(1)); }},
      {{curve, curve}, [](O o) { intersect_arcs(o.arc(0), o.arc(1), o.whole(0), o.whole(1)); }},
  };
  return rows;
}

const trows& segment_rows() {
  static const trows rows{
      {{point}, [](O o) { axis_lines_through_point(o.point(0), o.default_length); }},
      {{segment}, [](O o) { segment_result(o.segment(0)); }},
      {{curve}, [](O o) { quadrant_tangent_segments(o.arc(0), o.default_length, o.whole(0)); }},
      {{angle}, [](O o) { segment_centred_at_point(o.origin, o.value(0), o.default_length); }},
      {{distance}, [](O o) { axis_lines_at_offset(o.value(0), o.default_length, o.origin); }},
      {{point, point}, [](O o) { make_segment(o.point(0), o.point(1)); }},
      {{point, segment}, [](O o) { perpendicular_segment_to_segment(o.point(0), o.segment(1), o.extend); }},
      {{point, curve}, [](O o) { tangent_segments_from_point_to_arc(o.point(0), o.arc(1), o.whole(1)); }},
      {{point, angle}, [](O o) { segment_centred_at_point(o.point(0), o.value(1), o.default_length); }},
      {{point, vector}, [](O o) { segment_from_point_polar(o.point(0), o.way(1)); }},
      {{segment, segment}, [](O o) { bisector_segments(o.segment(0), o.segment(1)); }},
      {{segment, distance}, [](O o) { offset_segment(o.segment(0), o.value(1)); }},
      {{segment, vector}, [](O o) { translate_segment(o.segment(0), o.way(1)); }},
      {{curve, curve}, [](O o) { tangent_segments_to_two_arcs(o.arc(0), o.arc(1), o.whole(0), o.whole(1)); }},
      {{curve, angle},
       [](O o) { tangent_segments_with_direction(o.arc(0), o.value(1), o.default_length, o.whole(0)); }},
      {{point, angle, distance},
       [](O o) { tangent_segments_to_circle_with_direction(o.point(0), o.value(2), o.value(1), o.default_length); }},
      {{point, segment, angle},
       [](O o) { segment_at_angle_to_segment(o.point(0), o.segment(1), o.value(2), o.default_length); }},
      {{point, segment, vector}, [](O o) { segment_from_point_relative(o.point(0), o.segment(1), o.way(2)); }},
      {{segment, curve, angle},
       [](O o) {
         tangent_segments_at_angle_to_segment(o.arc(1), o.segment(0), o.value(2), o.default_length, o.whole(1));
       }},
  };
  return rows;
}

const trows& arc_rows() {
  static const trows rows{
      {{curve}, [](O o) { make_arc(arc_of(o, 0)); }},
      {{distance}, [](O o) { make_arc_from_centre(o.origin, o.value(0), 0, open_end); }},
      {{point, point}, [](O o) { quarter_arcs_centred_through_other(o.point(0), o.point(1)); }},
      {{point, segment}, [](O o) { arcs_centred_tangent_to_segment(o.point(0), o.segment(1), pi / 2, o.extend); }},
      {{point, curve}, [](O o) { arcs_centred_tangent_to_arc(o.point(0), o.arc(1), pi / 2, o.whole(1)); }},
      {{point, distance}, [](O o) { make_arc_from_centre(o.point(0), o.size(1), 0, pi / 2); }},
      {{curve, curve}, [](O o) { mean_arc_of_concentric_arcs(o.arc(0), o.arc(1), o.is_circle(0), o.is_circle(1)); }},
      {{curve, distance}, [](O o) { offset_arc(arc_of(o, 0), o.value(1), o.is_circle(0)); }},
      {{curve, vector}, [](O o) { translate_arc(arc_of(o, 0), o.way(1)); }},
      {{point, angle, angle, distance}, arcs_between_angles},
      {{point, point, angle}, [](O o) { arcs_through_two_points_with_angle(o.point(0), o.point(1), o.value(2)); }},

      // Of a given radius.
      {{point, point, distance}, [](O o) { arcs_through_two_points_with_radius(o.point(0), o.point(1), o.size(2)); }},
      {{point, segment, distance},
       [](O o) { arcs_of_radius_through_point_tangent_to_segment(o.point(0), o.segment(1), o.size(2), o.extend); }},
      {{point, curve, distance},
       [](O o) { arcs_of_radius_through_point_tangent_to_arc(o.point(0), o.arc(1), o.size(2), o.whole(1)); }},
      {{segment, segment, distance},
       [](O o) { fillet_arcs_between_segments(o.segment(0), o.segment(1), o.size(2), o.extend, o.extend); }},
      {{segment, curve, distance},
       [](O o) { fillet_arcs_between_segment_and_arc(o.segment(0), o.arc(1), o.size(2), o.extend, o.whole(1)); }},
      {{curve, curve, distance},
       [](O o) { fillet_arcs_between_arcs(o.arc(0), o.arc(1), o.size(2), o.whole(0), o.whole(1)); }},

      // Through or touching three.
      {{point, point, point}, [](O o) { arc_through_three_points(o.point(0), o.point(1), o.point(2)); }},
      {{point, point, segment},
       [](O o) { arcs_through_two_points_tangent_to_segment(o.point(0), o.point(1), o.segment(2), o.extend); }},
      {{point, point, curve},
       [](O o) { arcs_through_two_points_tangent_to_arc(o.point(0), o.point(1), o.arc(2), o.whole(2)); }},
      {{point, segment, segment},
       [](O o) {
         arcs_through_point_tangent_to_two_segments(o.point(0), o.segment(1), o.segment(2), o.extend, o.extend);
       }},
      {{point, segment, curve},
       [](O o) {
         arcs_through_point_tangent_to_segment_and_arc(o.point(0), o.segment(1), o.arc(2), o.extend, o.whole(2));
       }},
      {{point, curve, curve},
       [](O o) { arcs_through_point_tangent_to_two_arcs(o.point(0), o.arc(1), o.arc(2), o.whole(1), o.whole(2)); }},
      {{segment, segment, segment},
       [](O o) {
         arc_tangent_to_three_segments(o.segment(0), o.segment(1), o.segment(2), o.extend, o.extend, o.extend);
       }},
      {{segment, segment, curve},
       [](O o) {
         arcs_tangent_to_two_segments_and_arc(o.segment(0), o.segment(1), o.arc(2), o.extend, o.extend, o.whole(2));
       }},
      {{segment, curve, curve},
       [](O o) {
         arcs_tangent_to_segment_and_two_arcs(o.segment(0), o.arc(1), o.arc(2), o.extend, o.whole(1), o.whole(2));
       }},
      {{curve, curve, curve},
       [](O o) { arcs_tangent_to_three_arcs(o.arc(0), o.arc(1), o.arc(2), o.whole(0), o.whole(1), o.whole(2)); }},
  };
  return rows;
}

}  // namespace kv::construction
