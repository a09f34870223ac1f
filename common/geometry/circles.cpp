#include "common/geometry/circles.hpp"

#include "common/geometry/collect.hpp"
#include "common/geometry/lines.hpp"

#include <cmath>
#include <utility>

namespace kv {
namespace {

tarc circle_of(const tpoint& centre, double radius) { return {.centre = centre, .radius = radius}; }

void append_circles(const tmeeting& centres, double radius) {
  for (const tpoint& centre : centres.points) append_circle(centre, radius);
}

}  // namespace

void circle_from_centre(tpoint centre, double radius) {
  geo_circles.restart();
  append_circle(centre, radius);
}

void circles_centred_on_each_other(tpoint a, tpoint b) {
  geo_circles.restart();
  append_circle(a, point_distance(a, b));
  append_circle(b, point_distance(a, b));
}

void circles_centred_tangent_to_circle(tpoint centre, tarc circle) {
  geo_circles.restart();
  const double distance = point_distance(centre, circle.centre);
  append_circle(centre, std::abs(circle.radius - distance));
  if (distance > geo_tolerance) append_circle(centre, circle.radius + distance);
}

void circle_centred_tangent_to_line(tpoint centre, tline line) {
  geo_circles.restart();
  append_circle(centre, std::abs(signed_distance_to_line(centre, line)));
}

void circles_through_two_points_with_angle(tpoint a, tpoint b, double central_angle) {
  const double across = direction_angle(a, b) + pi / 2;
  if (geo_error != 0) return;
  if (sign_tol(central_angle) == 0) {
    geo_circles.clear();
    geo_error = geo_fault::no_solution;
    return;
  }
  geo_circles.restart();
  if (sign_tol(std::sin(central_angle)) == 0) return append_circle(middle_of(a, b), point_distance(a, b) / 2);
  for (double half : {central_angle / 2, -central_angle / 2}) {
    const tpoint centre = lines_meeting({a.x, a.y, across - half}, {b.x, b.y, across + half}).points[0];
    append_circle(centre, point_distance(a, centre));
  }
}

void circles_through_two_points(tpoint a, tpoint b, double radius) {
  geo_circles.restart();
  append_circles(circles_meeting(circle_of(a, radius), circle_of(b, radius)), radius);
  finish_circles(geo_fault::no_circle_through_points);
}

void circles_through_point_tangent_to_line(tpoint point, tline line, double radius) {
  geo_circles.restart();
  const double distance = signed_distance_to_line(point, line);
  const tpoint right = radius * tpoint{std::sin(line.angle), -std::cos(line.angle)};
  if (std::abs(distance) >= 2 * radius + geo_tolerance) {
    geo_error = geo_fault::point_too_far_from_line;
  } else if (const int side = sign_tol(distance); side == 0) {
    append_circle(point + right, radius);
    append_circle(point - right, radius);
  } else {
    const tpoint beside = line.point() + side * right;
    const tmeeting centres = line_circle_meeting({beside.x, beside.y, line.angle}, circle_of(point, radius));
    append_circles(centres, radius);
    geo_error = centres.error;
  }
}

void circles_through_point_tangent_to_circle(tpoint point, tarc circle, double radius) {
  geo_circles.restart();
  for (double reach : {circle.radius + radius, std::abs(circle.radius - radius)})
    append_circles(circles_meeting(circle_of(point, radius), circle_of(circle.centre, reach)), radius);
  finish_circles(geo_fault::no_circle_through_point_touches_circle);
}

void circles_tangent_to_two_lines(tline a, tline b, double radius) {
  geo_circles.restart();
  parallel_lines(a, radius);
  const auto beside_a = geo_lines;
  parallel_lines(b, radius);
  for (const tline& first : beside_a)
    for (const tline& second : geo_lines) append_circles(lines_meeting(first, second), radius);
  finish_circles(geo_fault::lines_are_parallel);
}

void circles_tangent_to_two_circles(tarc a, tarc b, double radius) {
  geo_circles.restart();
  const double outside_a = a.radius + radius, inside_a = std::abs(a.radius - radius);
  const double outside_b = b.radius + radius, inside_b = std::abs(b.radius - radius);
  for (const auto& [reach_a, reach_b] :
       {std::pair{outside_a, outside_b}, {outside_a, inside_b}, {inside_a, inside_b}, {inside_a, outside_b}})
    append_circles(circles_meeting(circle_of(a.centre, reach_a), circle_of(b.centre, reach_b)), radius);
  finish_circles(geo_fault::no_circle_touches_both_circles);
}

void circles_tangent_to_line_and_circle(tline line, tarc circle, double radius) {
  geo_circles.restart();
  parallel_lines(line, radius);
  for (double reach : {circle.radius + radius, circle.radius - radius})
    for (const tline& beside : geo_lines)
      append_circles(line_circle_meeting(beside, circle_of(circle.centre, reach)), radius);
  finish_circles(geo_fault::no_circle_touches_line_and_circle);
}

}  // namespace kv
