#pragma once
// Constructions whose results are points (geo_points) or infinite lines (geo_lines), in the order told here.
#include "common/geometry/foundations.hpp"

namespace kv {

// The meeting point; none with error 281 when parallel.
void intersect_lines(const tline& a, const tline& b);
// The foot of the perpendicular.
void project_point_on_line(const tpoint& point, const tline& line);
// Two points in the order met along the line, one when tangent, none with 282.
void intersect_line_circle(const tline& line, const tarc& circle);
// The point of the circle on the point's side, then the opposite one; 294 at the centre, results unchanged.
void circle_points_toward(const tpoint& point, const tarc& circle);
// Left of the way from a's centre to b's first; none with 284 (concentric) or 291.
void intersect_circles(const tarc& a, const tarc& b);
// geo_lines: the line ab placed at its middle, then the bisector; geo_points: the middle. 280 when a = b.
void perpendicular_bisector(const tpoint& a, const tpoint& b);
void line_through_point(const tpoint& point, double angle);
// Left, then right for a positive distance.
void parallel_lines(const tline& line, double distance);
// Two bisectors, or the line midway between parallels, or none with 283 when the lines coincide.
void angle_bisectors(const tline& a, const tline& b);
void tangent_lines_at_angle(const tarc& circle, double angle);
void tangent_lines_at_angle_to_line(const tarc& circle, const tline& line, double angle);
// Outer pair, then inner pair, each given by its touching point on a; none with 284.
void tangent_lines_to_two_circles(const tarc& a, const tarc& b);
// Two tangents through the point, one when it lies on the circle, none with 285 inside.
void tangent_lines_from_point(const tpoint& point, const tarc& circle);

// Cosine and sine of a direction, exact along the axes.
tpoint direction_vector(double angle);

// The same points by value, without touching the results or the error.
tmeeting lines_meeting(const tline& a, const tline& b);
tpoint foot_on_line(const tpoint& point, const tline& line);
// Of lines from a start along a way of any length but 0.
tmeeting lines_meeting(const tpoint& start_a, const tpoint& way_a, const tpoint& start_b, const tpoint& way_b);
tpoint foot_on_line(const tpoint& point, const tpoint& start, const tpoint& way);
tmeeting line_circle_meeting(const tline& line, const tarc& circle);
tmeeting circle_meeting_toward(const tpoint& point, const tarc& circle);
tmeeting circles_meeting(const tarc& a, const tarc& b);

}  // namespace kv
