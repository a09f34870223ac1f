#pragma once
// Circles determined by three conditions: to pass through a point, to touch a line, to touch a circle. All that exist
// stand in geo_circles, in an order that is the same for the same arguments; circles of a given radius are in
// circles.hpp. Only centre and radius of a result are written.
#include "common/geometry/foundations.hpp"

namespace kv {

// Error 280 for points on one line.
void circle_through_three_points(tpoint a, tpoint b, tpoint c);
// Inscribed and escribed circles; error 281 when none.
void circles_tangent_to_three_lines(tline a, tline b, tline c);

// These two set error 290 when there is none and else leave the error alone. The radius of a given circle must be
// positive.
void circles_through_two_points_tangent_to_line(tpoint a, tpoint b, tline line);
void circles_through_two_points_tangent_to_circle(tpoint a, tpoint b, tarc circle);

// Error 290 when none, else 0.
void circles_through_point_tangent_to_line_and_circle(tpoint point, tline line, tarc circle);
void circles_through_point_tangent_to_two_circles(tpoint point, tarc a, tarc b);
void circles_through_point_tangent_to_two_lines(tpoint point, tline a, tline b);
void circles_tangent_to_two_lines_and_circle(tline a, tline b, tarc circle);
void circles_tangent_to_line_and_two_circles(tline line, tarc a, tarc b);
// Radii must be positive.
void circles_tangent_to_three_circles(tarc a, tarc b, tarc c);

}  // namespace kv
