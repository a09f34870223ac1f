#pragma once
// Arcs through points, tangent arcs and fillets: on every circle that fits, the arcs that join the given points and the
// touching points. They stand in geo_construction; the circles come in the order of circles.hpp and
// circles_of_three.hpp. Arguments may be results of earlier constructions. An extend flag says that a given element
// stands for its whole line or circle; without it the touching point must lie on the element. The error is 0, or the
// code of the circles that were not found, or 290.
#include "common/geometry/foundations.hpp"

namespace kv {

// From a through b to c; error 280 for points on one line.
void arc_through_three_points(tpoint a, tpoint b, tpoint c);

// On each circle the arc from the first to the second, counter-clockwise, and then the other way round.
void arcs_through_two_points_with_angle(tpoint a, tpoint b, double central_angle);
void arcs_through_two_points_with_radius(tpoint a, tpoint b, double radius);
void fillet_arcs_between_segments(tsegment a, tsegment b, double radius, bool extend_a, bool extend_b);

// The same; where both points are one, the half circle about it.
void fillet_arcs_between_arcs(tarc a, tarc b, double radius, bool extend_a, bool extend_b);
void fillet_arcs_between_segment_and_arc(tsegment segment, tarc arc, double radius, bool extend_segment,
                                         bool extend_arc);
void arcs_of_radius_through_point_tangent_to_segment(tpoint point, tsegment segment, double radius, bool extend);
void arcs_of_radius_through_point_tangent_to_arc(tpoint point, tarc arc, double radius, bool extend);

// On each circle, with the points in the order of the arguments: from the first to the third, first to second, second
// to third, each through the one left out.
void arcs_through_two_points_tangent_to_segment(tpoint a, tpoint b, tsegment segment, bool extend);
void arcs_through_two_points_tangent_to_arc(tpoint a, tpoint b, tarc arc, bool extend);
void arcs_through_point_tangent_to_segment_and_arc(tpoint point, tsegment segment, tarc arc, bool extend_segment,
                                                   bool extend_arc);
void arcs_through_point_tangent_to_two_arcs(tpoint point, tarc a, tarc b, bool extend_a, bool extend_b);
void arcs_through_point_tangent_to_two_segments(tpoint point, tsegment a, tsegment b, bool extend_a, bool extend_b);
void arcs_tangent_to_two_segments_and_arc(tsegment a, tsegment b, tarc arc, bool extend_a, bool extend_b,
                                          bool extend_arc);
void arcs_tangent_to_segment_and_two_arcs(tsegment segment, tarc a, tarc b, bool extend_segment, bool extend_a,
                                          bool extend_b);
void arcs_tangent_to_three_arcs(tarc a, tarc b, tarc c, bool extend_a, bool extend_b, bool extend_c);
// The same three arcs, but the first to the second before the first to the third.
void arc_tangent_to_three_segments(tsegment a, tsegment b, tsegment c, bool extend_a, bool extend_b, bool extend_c);

}  // namespace kv
