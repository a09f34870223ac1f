#pragma once
// Constructions whose results are segments, and the simple arcs: every solution stands in geo_construction, in the
// order told here. Arguments may be results of earlier constructions. An extend flag says that a given element stands
// for its whole line or circle; without it the touching point must lie on the element. "No solution" is error 290.
#include "common/geometry/foundations.hpp"

namespace kv {

// From a to b; error 280 and none when they coincide.
void make_segment(tpoint a, tpoint b);
void segment_centred_at_point(tpoint centre, double angle, double length);
void segment_from_point_polar(tpoint start, tpolar way);                         // leaves the error alone
void segment_from_point_relative(tpoint start, tsegment reference, tpolar way);  // its angle counts from the reference
void translate_segment(tsegment segment, tpolar way);
// Left for a positive distance, then right; leaves the error alone.
void offset_segment(tsegment segment, double distance);
// Midway between two segments.
void bisector_segments(tsegment a, tsegment b);
// Through the point, against the segment's direction turned by the angle.
void segment_at_angle_to_segment(tpoint middle, tsegment reference, double angle, double length);
// From the point to its foot; error 294 and none when the foot is off the segment, 280 with a segment of length 0 when
// the point lies on the line.
void perpendicular_segment_to_segment(tpoint point, tsegment segment, bool extend);

// Tangents centred at their touching points: right of the centre along the direction, then left.
void tangent_segments_with_direction(tarc arc, double angle, double length, bool extend);
void tangent_segments_to_circle_with_direction(tpoint centre, double radius, double angle, double length);
// At the right, top, left and bottom of the circle, running counter-clockwise.
void quadrant_tangent_segments(tarc arc, double length, bool extend);
void tangent_segments_at_angle_to_segment(tarc arc, tsegment reference, double angle, double length, bool extend);
// From the point to where they touch; error 285 for a point inside.
void tangent_segments_from_point_to_arc(tpoint point, tarc arc, bool extend);
// From a to b, the outer ones first; error 284 for concentric and nested circles.
void tangent_segments_to_two_arcs(tarc a, tarc b, bool extend_a, bool extend_b);

// These two leave the error alone, but for 310 when there is no radius.
void make_arc(tarc arc);
void make_arc_from_centre(tpoint centre, double radius, double start_angle, double end_angle);
// With the radius as given, then the other way round; none with 310 for the radius 0 and for equal directions.
void arcs_from_centre_and_angles(tpoint centre, double start_angle, double end_angle, double radius);
void translate_arc(tarc arc, tpolar way);
// Radius + distance, then radius - distance, without one that vanishes. An arc that passes through its centre turns
// by pi, unless its angles are kept. Leaves the error alone.
void offset_arc(tarc arc, double distance, bool keep_angles);
// Midway between two arcs; a whole circle takes the angles of the other one. None with 298 when not concentric.
void mean_arc_of_concentric_arcs(tarc a, tarc b, bool whole_a, bool whole_b);
// A quarter turn about a with b in its middle, then the same about b.
void quarter_arcs_centred_through_other(tpoint a, tpoint b);
// About the centre, with the touching point in the middle of the span; on a circle the nearer side first.
void arcs_centred_tangent_to_arc(tpoint centre, tarc arc, double span, bool extend);
void arcs_centred_tangent_to_segment(tpoint centre, tsegment segment, double span, bool extend);

}  // namespace kv
