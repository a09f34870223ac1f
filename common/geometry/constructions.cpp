#include "common/geometry/constructions.hpp"

#include "common/geometry/circles.hpp"
#include "common/geometry/collect.hpp"
#include "common/geometry/elements.hpp"
#include "common/geometry/intersections.hpp"
#include "common/geometry/lines.hpp"

#include <array>
#include <cmath>

namespace kv {
namespace {

tpoint moved(const tpoint& point, const tpolar& way) { return point_at(point, way.distance, way.angle); }

// Points that coincide are an error.
tsegment checked_segment(const tpoint& a, const tpoint& b) { return {a, b, direction_angle(a, b)}; }

tsegment centred_segment(const tpoint& middle, double angle, double length) {
  const double half = std::abs(length) / 2;
  return checked_segment(point_at(middle, -half, angle), point_at(middle, half, angle));
}

// It runs against the angle.
tsegment opposite_segment(const tpoint& middle, double angle, double length) {
  return checked_segment(point_at(middle, length / 2, angle), point_at(middle, -length / 2, angle));
}

tarc arc_about(const tpoint& centre, double radius, double middle, double span) {
  return {centre, normalize_angle(middle - span / 2), normalize_angle(middle + span / 2), radius};
}

// An arc with the point in its middle.
tarc arc_touching(const tpoint& centre, const tpoint& at, double span) {
  return arc_about(centre, point_distance(centre, at), direction_angle(centre, at), span);
}

// Where the tangents of a direction touch the circle: right of its centre, then left.
std::array<tpoint, 2> tangent_points(const tarc& circle, double angle) {
  const tpoint right = std::abs(circle.radius) * tpoint{std::sin(angle), -std::cos(angle)};
  return {circle.centre + right, circle.centre - right};
}

tarc counter_clockwise(const tarc& arc) {
  if (sign_tol(arc.radius) >= 0) return arc;
  return {arc.centre, arc.end_angle, arc.start_angle, -arc.radius};
}

}  // namespace

void make_segment(tpoint a, tpoint b) {
  geo_construction.clear();
  const tsegment segment = checked_segment(a, b);
  if (geo_error == 0) append_segment(segment);
}

void segment_centred_at_point(tpoint centre, double angle, double length) {
  geo_construction.clear();
  const tsegment segment = centred_segment(centre, angle, length);
  if (geo_error == 0) append_segment(segment);
}

void segment_from_point_polar(tpoint start, tpolar way) {
  geo_construction.clear();
  append_segment({start, moved(start, way), way.angle});
}

void segment_from_point_relative(tpoint start, tsegment reference, tpolar way) {
  geo_error = 0;
  segment_from_point_polar(start, {way.distance, normalize_angle(way.angle + reference.angle)});
}

void translate_segment(tsegment segment, tpolar way) {
  start_construction();
  append_segment({moved(segment.start, way), moved(segment.end, way), segment.angle});
}

void offset_segment(tsegment segment, double distance) {
  geo_construction.clear();
  const tpoint left = distance * tpoint{-std::sin(segment.angle), std::cos(segment.angle)};
  append_segment({segment.start + left, segment.end + left, segment.angle});
  append_segment({segment.start - left, segment.end - left, segment.angle});
}

void bisector_segments(tsegment a, tsegment b) {
  start_construction();
  tsegment along{middle_of(a.start, b.start), middle_of(a.end, b.end)};
  tsegment across{middle_of(a.end, b.start), middle_of(a.start, b.end)};
  const tmeeting meeting = lines_meeting(a.line(), b.line());
  if (meeting.error == 0) {
    const auto [x, y] = meeting.points[0];
    const tline bisector{x, y, (a.angle + b.angle) / 2}, other{x, y, bisector.angle + pi / 2};
    along = {foot_on_line(along.start, bisector), foot_on_line(along.end, bisector)};
    across = {foot_on_line(across.start, other), foot_on_line(across.end, other)};
  } else {
    across = {across.end, across.start};
  }
  for (const tsegment& s : {along, across})
    if (!same_point(s.start, s.end)) append_segment(checked_segment(s.start, s.end));
  finish_construction();
}

void segment_at_angle_to_segment(tpoint middle, tsegment reference, double angle, double length) {
  geo_construction.clear();
  append_segment(opposite_segment(middle, reference.angle + angle, length));
}

void perpendicular_segment_to_segment(tpoint point, tsegment segment, bool extend) {
  geo_construction.clear();
  const tmeeting foot = segment_meeting_toward(point, segment, extend);
  geo_error = foot.error;
  for (const tpoint& at : foot.points) append_segment(checked_segment(point, at));
}

void tangent_segments_with_direction(tarc arc, double angle, double length, bool extend) {
  geo_construction.clear();
  for (const tpoint& touching : tangent_points(arc, angle))
    if (extend || point_on_arc(touching, arc)) append_segment(centred_segment(touching, angle, length));
  if (geo_construction.empty()) geo_error = geo_fault::no_solution;
}

void tangent_segments_to_circle_with_direction(tpoint centre, double radius, double angle, double length) {
  tangent_segments_with_direction({.centre = centre, .radius = radius}, angle, length, true);
}

void quadrant_tangent_segments(tarc arc, double length, bool extend) {
  geo_construction.clear();
  for (double angle : {pi / 2, pi, -pi / 2, 0.0}) {
    const tpoint touching = tangent_points(arc, angle)[0];
    if (extend || point_on_arc(touching, arc)) append_segment(centred_segment(touching, angle, length));
  }
  if (geo_construction.empty()) geo_error = geo_fault::no_solution;
}

void tangent_segments_at_angle_to_segment(tarc arc, tsegment reference, double angle, double length, bool extend) {
  start_construction();
  angle += reference.angle;
  for (const tpoint& touching : tangent_points(arc, angle))
    if (extend || point_on_arc(touching, arc)) append_segment(opposite_segment(touching, angle, length));
  finish_construction();
}

void tangent_segments_from_point_to_arc(tpoint point, tarc arc, bool extend) {
  geo_construction.clear();
  tangent_lines_from_point(point, arc_full_circle(arc));
  for (const tline& line : geo_lines) {
    const tpoint touching = foot_on_line(arc.centre, line);
    if (!extend && !point_on_arc(touching, arc)) continue;
    append_segment(same_point(point, touching) ? opposite_segment(touching, line.angle, 2 * std::abs(arc.radius))
                                               : checked_segment(point, touching));
  }
  finish_construction();
}

void tangent_segments_to_two_arcs(tarc a, tarc b, bool extend_a, bool extend_b) {
  geo_construction.clear();
  tangent_lines_to_two_circles(arc_full_circle(a), arc_full_circle(b));
  for (const tline& line : geo_lines) {
    const tpoint on_a = foot_on_line(a.centre, line), on_b = foot_on_line(b.centre, line);
    if (!extend_a && !point_on_arc(on_a, a)) continue;
    if (!extend_b && !point_on_arc(on_b, b)) continue;
    append_segment(same_point(on_a, on_b) ? opposite_segment(on_a, line.angle, std::abs(a.radius) + std::abs(b.radius))
                                          : checked_segment(on_a, on_b));
  }
  finish_construction();
}

void make_arc(tarc arc) {
  geo_construction.clear();
  append_arc(arc);
}

void make_arc_from_centre(tpoint centre, double radius, double start_angle, double end_angle) {
  geo_construction.clear();
  if (sign_tol(radius) != 0) append_arc({centre, start_angle, end_angle, radius});
  else geo_error = geo_fault::impossible_construction;
}

void arcs_from_centre_and_angles(tpoint centre, double start_angle, double end_angle, double radius) {
  start_construction();
  const bool one_direction = sign_tol(std::sin(start_angle) - std::sin(end_angle)) == 0 &&
                             sign_tol(std::cos(start_angle) - std::cos(end_angle)) == 0;
  if (radius == 0 || one_direction) {
    geo_error = geo_fault::impossible_construction;
    return;
  }
  append_arc({centre, start_angle, end_angle, radius});
  append_arc({centre, start_angle, end_angle, -radius});
}

void translate_arc(tarc arc, tpolar way) {
  start_construction();
  arc.centre = moved(arc.centre, way);
  append_arc(arc);
}

void offset_arc(tarc arc, double distance, bool keep_angles) {
  geo_construction.clear();
  const int side = sign_tol(arc.radius);
  for (double change : {distance, -distance}) {
    const double radius = arc.radius + change;
    if (sign_tol(radius) == 0) continue;
    const bool through_centre = sign_tol(radius) != side, turn = through_centre && !keep_angles;
    tarc parallel = arc;
    parallel.radius = std::abs(radius) * side;
    if (turn) parallel.start_angle = normalize_angle(arc.start_angle + pi);
    if (turn) parallel.end_angle = normalize_angle(arc.end_angle + pi);
    append_arc(parallel);
  }
}

void mean_arc_of_concentric_arcs(tarc a, tarc b, bool whole_a, bool whole_b) {
  start_construction();
  if (point_distance(a.centre, b.centre) >= geo_tolerance) {
    geo_error = geo_fault::arcs_are_not_concentric;
    return;
  }
  a = counter_clockwise(a);
  b = counter_clockwise(b);
  const double radius = (a.radius + b.radius) / 2;
  if (whole_a && whole_b) return append_arc({a.centre, 0, -pi / 2, radius});
  if (whole_b) return append_arc({a.centre, a.start_angle, a.end_angle, radius});
  if (whole_a) return append_arc({a.centre, b.start_angle, b.end_angle, radius});

  const double sweep_a = arc_sweep(a), sweep_b = arc_sweep(b);
  const double middle_a = a.start_angle + sweep_a / 2, middle_b = b.start_angle + sweep_b / 2;
  const double middle = middle_a + std::remainder(middle_b - middle_a, 2 * pi) / 2;
  append_arc(arc_about(a.centre, radius, middle, (sweep_a + sweep_b) / 2));
}

void quarter_arcs_centred_through_other(tpoint a, tpoint b) {
  geo_construction.clear();
  append_arc(arc_touching(a, b, pi / 2));
  append_arc(arc_touching(b, a, pi / 2));
}

void arcs_centred_tangent_to_arc(tpoint centre, tarc arc, double span, bool extend) {
  start_construction();
  const tmeeting touching = circle_meeting_toward(centre, arc_full_circle(arc));
  if (touching.error != 0) geo_error = geo_fault::circles_are_concentric;
  for (const tpoint& at : touching.points)
    if (extend || point_on_arc(at, arc)) append_arc(arc_touching(centre, at, span));
  finish_construction();
}

void arcs_centred_tangent_to_segment(tpoint centre, tsegment segment, double span, bool extend) {
  start_construction();
  const tpoint touching = foot_on_line(centre, segment.line());
  if (extend || point_on_segment(touching, segment)) append_arc(arc_touching(centre, touching, span));
  finish_construction();
}

}  // namespace kv
