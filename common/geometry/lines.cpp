#include "common/geometry/lines.hpp"

#include <cmath>

namespace kv {

namespace {

constexpr tpoint to_the_left(const tpoint& way) { return {-way.y, way.x}; }

// Where the line from a along u meets the line from b along v. A line along an axis gives its own coordinate, to the
// last bit: rounding in a program must not depend on how a point was constructed.
tpoint meeting_point(const tpoint& a, const tpoint& u, const tpoint& b, const tpoint& v) {
  const tpoint point = a + cross(b - a, v) / cross(u, v) * u;
  return {v.x == 0 ? b.x : point.x, v.y == 0 ? b.y : point.y};
}

void leave(const tmeeting& meeting) {
  geo_points = meeting.points;
  geo_error = meeting.error;
}

tline offset_line(const tpoint& point, double angle, double left) {
  const tpoint at = point + left * to_the_left(direction_vector(angle));
  return {at.x, at.y, angle};
}

}  // namespace

tpoint direction_vector(double angle) {
  const auto [x, y] = unit_vector(angle);
  return {std::abs(x) < vertical_tolerance ? 0 : x, std::abs(y) < vertical_tolerance ? 0 : y};
}

tmeeting lines_meeting(const tline& a, const tline& b) {
  return lines_meeting(a.point(), direction_vector(a.angle), b.point(), direction_vector(b.angle));
}

tmeeting lines_meeting(const tpoint& start_a, const tpoint& way_a, const tpoint& start_b, const tpoint& way_b) {
  const double sine = cross(way_a, way_b), parallel = geo_tolerance * geo_tolerance;
  if (sine * sine <= parallel * dot(way_a, way_a) * dot(way_b, way_b)) return {{}, geo_fault::lines_are_parallel};
  return {{meeting_point(start_a, way_a, start_b, way_b)}};
}

tpoint foot_on_line(const tpoint& point, const tline& line) {
  return foot_on_line(point, line.point(), direction_vector(line.angle));
}

tpoint foot_on_line(const tpoint& point, const tpoint& start, const tpoint& way) {
  return meeting_point(start, way, point, to_the_left(way));
}

tmeeting line_circle_meeting(const tline& line, const tarc& circle) {
  const tpoint along = direction_vector(line.angle);
  const double distance = cross(along, circle.centre - line.point()), radius = std::abs(circle.radius);
  const double room = radius - std::abs(distance);
  if (room <= -geo_tolerance) return {{}, geo_fault::line_misses_circle};
  const tpoint foot = circle.centre - distance * to_the_left(along);
  if (room < geo_tolerance) return {{foot}};
  const tpoint half = std::sqrt(radius * radius - distance * distance) * along;
  return {{foot - half, foot + half}};
}

tmeeting circle_meeting_toward(const tpoint& point, const tarc& circle) {
  if (same_point(point, circle.centre)) return {{}, geo_fault::projection_off_element};
  const double radius = std::abs(circle.radius);
  if (radius < geo_tolerance) return {{circle.centre}};
  const tpoint way = radius / point_distance(point, circle.centre) * (circle.centre - point);
  return {{circle.centre - way, circle.centre + way}};
}

tmeeting circles_meeting(const tarc& a, const tarc& b) {
  const tpoint way = b.centre - a.centre;
  const double squared = dot(way, way);
  if (squared <= geo_tolerance * geo_tolerance) return {{}, geo_fault::circles_are_concentric};
  const double farthest = a.radius + b.radius + geo_tolerance, nearest = std::abs(a.radius - b.radius) - geo_tolerance;
  const bool apart = farthest <= 0 || squared >= farthest * farthest;
  const bool nested = nearest > 0 && squared <= nearest * nearest;
  if (apart || nested) return {{}, geo_fault::circles_do_not_meet};

  const double distance = std::sqrt(squared);
  constexpr double tangent_tolerance = 1e-8;
  const double to_chord = (squared + a.radius * a.radius - b.radius * b.radius) / (2 * distance);
  const tpoint middle = a.centre + to_chord / distance * way;
  if (std::abs(a.radius) - std::abs(to_chord) < tangent_tolerance) return {{middle}};
  const double half_chord = std::sqrt(a.radius * a.radius - to_chord * to_chord);
  const tpoint left = half_chord / distance * to_the_left(way);
  return {{middle + left, middle - left}};
}

void intersect_lines(const tline& a, const tline& b) { leave(lines_meeting(a, b)); }
void project_point_on_line(const tpoint& point, const tline& line) { leave({{foot_on_line(point, line)}}); }
void intersect_line_circle(const tline& line, const tarc& circle) { leave(line_circle_meeting(line, circle)); }
void intersect_circles(const tarc& a, const tarc& b) { leave(circles_meeting(a, b)); }

void circle_points_toward(const tpoint& point, const tarc& circle) {
  const tmeeting meeting = circle_meeting_toward(point, circle);
  if (meeting.error) geo_error = meeting.error;
  else leave(meeting);
}

void perpendicular_bisector(const tpoint& a, const tpoint& b) {
  const double angle = direction_angle(a, b);
  if (geo_error) return;
  const tpoint middle = middle_of(a, b);
  geo_points = {middle};
  geo_lines = {{middle.x, middle.y, angle}, {middle.x, middle.y, normalize_angle(angle + pi / 2)}};
}

void line_through_point(const tpoint& point, double angle) { geo_lines = {{point.x, point.y, angle}}; }

void parallel_lines(const tline& line, double distance) {
  geo_lines = {offset_line(line.point(), line.angle, distance), offset_line(line.point(), line.angle, -distance)};
}

void angle_bisectors(const tline& a, const tline& b) {
  const tmeeting meeting = lines_meeting(a, b);
  geo_error = 0;
  if (!meeting.points.empty()) {
    const tpoint at = meeting.points[0];
    geo_lines = {{at.x, at.y, normalize_angle((a.angle + b.angle) / 2)},
                 {at.x, at.y, normalize_angle((a.angle + b.angle + pi) / 2)}};
  } else if (std::abs(signed_distance_to_line(a.point(), b)) <= geo_tolerance) {
    geo_lines = {};
    geo_error = geo_fault::lines_coincide;
  } else {
    const tpoint middle = middle_of(foot_on_line(a.point(), b), foot_on_line(b.point(), a));
    const double half_turns = std::round((b.angle - a.angle) / pi);
    geo_lines = {{middle.x, middle.y, normalize_angle((a.angle + b.angle - half_turns * pi) / 2)}};
  }
}

void tangent_lines_at_angle(const tarc& circle, double angle) {
  geo_lines = {offset_line(circle.centre, angle, -circle.radius), offset_line(circle.centre, angle, circle.radius)};
}

void tangent_lines_at_angle_to_line(const tarc& circle, const tline& line, double angle) {
  tangent_lines_at_angle(circle, line.angle + angle);
}

void tangent_lines_to_two_circles(const tarc& a, const tarc& b) {
  const double distance = point_distance(a.centre, b.centre);
  const double outer_room = distance - std::abs(a.radius - b.radius), inner_room = distance - a.radius - b.radius;
  if (distance <= geo_tolerance || outer_room <= -geo_tolerance) {
    geo_lines = {};
    geo_error = geo_fault::circles_are_concentric;
    return;
  }
  const double angle = direction_angle(a.centre, b.centre);
  const double outer = arcsin((b.radius - a.radius) / distance), inner = arcsin((a.radius + b.radius) / distance);
  const auto tangent_on = [&](double direction, double left) { return offset_line(a.centre, direction, left); };

  geo_lines = {tangent_on(angle + outer, a.radius)};
  if (outer_room > geo_tolerance) geo_lines.append(tangent_on(angle - outer, -a.radius));
  if (inner_room <= -geo_tolerance) return;
  geo_lines.append(tangent_on(angle - inner, a.radius));
  if (inner_room > geo_tolerance) geo_lines.append(tangent_on(angle + inner, -a.radius));
}

void tangent_lines_from_point(const tpoint& point, const tarc& circle) {
  const double gap = distance_to_circle(point, circle);
  if (gap <= -geo_tolerance) {
    geo_lines = {};
    geo_error = geo_fault::point_inside_circle;
    return;
  }
  const double angle = direction_angle(point, circle.centre), opening = arcsin(circle.radius / (gap + circle.radius));
  geo_lines = {{point.x, point.y, normalize_angle(angle + opening)}};
  if (gap > geo_tolerance) geo_lines.append({point.x, point.y, normalize_angle(angle - opening)});
}

}  // namespace kv
