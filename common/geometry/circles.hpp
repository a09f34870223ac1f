#pragma once
// Whole circles about a centre, with a central angle, or of a given radius. They stand in geo_circles in the order told
// here; only centre and radius are written. Left and right are taken along the direction of the line, or of the way
// from the first point or centre to the second. A given radius is positive.
#include "common/geometry/foundations.hpp"

namespace kv {

// These leave the error alone.
void circle_from_centre(tpoint centre, double radius);
// About a through b, then about b through a.
void circles_centred_on_each_other(tpoint a, tpoint b);
// The smaller, then the larger; one when the centres are the same.
void circles_centred_tangent_to_circle(tpoint centre, tarc circle);
void circle_centred_tangent_to_line(tpoint centre, tline line);

// Centre on the left first for an angle up to pi; one half circle for pi. Error 290 for the angle 0; 280 when a = b,
// results unchanged.
void circles_through_two_points_with_angle(tpoint a, tpoint b, double central_angle);
// Centre on the left first; none with 297.
void circles_through_two_points(tpoint a, tpoint b, double radius);
// In the order met along the line; for a point on the line right, then left of it, with the error left alone. None with
// 286.
void circles_through_point_tangent_to_line(tpoint point, tline line, double radius);
// Touching from outside first, then from inside; of each pair the centre on the left first. None with 288.
void circles_through_point_tangent_to_circle(tpoint point, tarc circle, double radius);
// Left of both lines, left of a only, left of b only, right of both; none with 281.
void circles_tangent_to_two_lines(tline a, tline b, double radius);
// Touching a and b from outside, a outside and b inside, both inside, a inside and b outside; of each pair the centre
// on the left first. None with 287.
void circles_tangent_to_two_circles(tarc a, tarc b, double radius);
// Touching the circle from outside first, then from inside; within these left of the line first, each pair in the
// order met along the line. None with 289.
void circles_tangent_to_line_and_circle(tline line, tarc circle, double radius);

}  // namespace kv
