#include "common/geometry/arcs.hpp"

#include "common/geometry/circles.hpp"
#include "common/geometry/circles_of_three.hpp"
#include "common/geometry/collect.hpp"
#include "common/geometry/elements.hpp"
#include "common/geometry/lines.hpp"

#include <cmath>
#include <initializer_list>
#include <optional>
#include <variant>

// Every construction here first finds the circles, then where each touches what is given, and lays the arcs that its
// layout asks for between those points.

namespace kv {
namespace {

// Extended, a segment stands for its line and an arc for its circle.
struct tgiven {
  std::variant<tpoint, tsegment, tarc> element;
  bool extend = false;
};

std::optional<tpoint> touching_point(const tarc& circle, const tgiven& given) {
  if (const auto* point = std::get_if<tpoint>(&given.element)) return *point;
  const auto* segment = std::get_if<tsegment>(&given.element);
  const auto* arc = std::get_if<tarc>(&given.element);
  const tmeeting meeting =
      segment ? line_circle_meeting(segment->line(), circle) : circles_meeting(arc_full_circle(*arc), circle);
  geo_error = meeting.error;
  if (geo_error != 0) return std::nullopt;
  const tpoint at = meeting.points[0];
  const bool counts = given.extend || (segment ? point_on_segment(at, *segment) : point_on_arc(at, *arc));
  return counts ? std::optional(at) : std::nullopt;
}

using ttouching = tgeo_results<tpoint, 3>;

tarc arc_between(const tarc& circle, const tpoint& a, const tpoint& b) {
  return {circle.centre, direction_from(circle.centre, a), direction_from(circle.centre, b), circle.radius};
}

tarc other_way_round(tarc arc) {
  arc.radius = -arc.radius;
  return arc;
}

tarc arc_through(const tarc& circle, const tpoint& a, const tpoint& middle, const tpoint& b) {
  const tarc arc = arc_between(circle, a, b);
  return point_on_arc(middle, arc) ? arc : other_way_round(arc);
}

void both_ways(const tarc& circle, const ttouching& at) {
  const tarc arc = arc_between(circle, at[0], at[1]);
  append_arc(arc);
  append_arc(other_way_round(arc));
}

void both_ways_or_half_circle(const tarc& circle, const ttouching& at) {
  const tarc arc = arc_between(circle, at[0], at[1]);
  if (std::abs(angle_between(arc.start_angle, arc.end_angle)) >= geo_tolerance) return both_ways(circle, at);
  append_arc({circle.centre, normalize_angle(arc.start_angle - pi / 2), normalize_angle(arc.start_angle + pi / 2),
              circle.radius});
}

void first_to_last(const tarc& circle, const ttouching& at) { append_arc(arc_through(circle, at[0], at[1], at[2])); }

void through_each(const tarc& circle, const ttouching& at) {
  if (!same_point(at[0], at[2])) append_arc(arc_through(circle, at[0], at[1], at[2]));
  if (!same_point(at[0], at[1])) append_arc(arc_through(circle, at[0], at[2], at[1]));
  if (!same_point(at[1], at[2])) append_arc(arc_through(circle, at[1], at[0], at[2]));
}

void through_each_of_triangle(const tarc& circle, const ttouching& at) {
  for (const auto& [from, middle, to] : {std::array{0, 2, 1}, {0, 1, 2}, {1, 0, 2}}) {
    const tarc arc = arc_through(circle, at[from], at[middle], at[to]);
    if (point_on_arc(at[middle], arc)) append_arc(arc);
  }
}

// On the circles that were just found.
void lay_arcs(void (*layout)(const tarc&, const ttouching&), std::initializer_list<tgiven> elements) {
  if (geo_error != 0) return;
  for (const tarc& circle : geo_circles) {
    ttouching at;
    for (const tgiven& given : elements) {
      const auto point = touching_point(circle, given);
      if (!point) break;
      at.append(*point);
    }
    if (at.count() == static_cast<int>(elements.size())) layout(circle, at);
  }
  if (!geo_construction.empty()) geo_error = 0;
  finish_construction();
}

}  // namespace

void arc_through_three_points(tpoint a, tpoint b, tpoint c) {
  start_construction();
  circle_through_three_points(a, b, c);
  lay_arcs(first_to_last, {{a}, {b}, {c}});
}

void arcs_through_two_points_with_angle(tpoint a, tpoint b, double central_angle) {
  start_construction();
  circles_through_two_points_with_angle(a, b, central_angle);
  lay_arcs(both_ways, {{a}, {b}});
}

void arcs_through_two_points_with_radius(tpoint a, tpoint b, double radius) {
  start_construction();
  circles_through_two_points(a, b, radius);
  lay_arcs(both_ways, {{a}, {b}});
}

void fillet_arcs_between_segments(tsegment a, tsegment b, double radius, bool extend_a, bool extend_b) {
  start_construction();
  circles_tangent_to_two_lines(a.line(), b.line(), radius);
  lay_arcs(both_ways, {{a, extend_a}, {b, extend_b}});
}

void fillet_arcs_between_arcs(tarc a, tarc b, double radius, bool extend_a, bool extend_b) {
  start_construction();
  circles_tangent_to_two_circles(arc_full_circle(a), arc_full_circle(b), radius);
  lay_arcs(both_ways_or_half_circle, {{a, extend_a}, {b, extend_b}});
}

void fillet_arcs_between_segment_and_arc(tsegment segment, tarc arc, double radius, bool extend_segment,
                                         bool extend_arc) {
  start_construction();
  circles_tangent_to_line_and_circle(segment.line(), arc_full_circle(arc), radius);
  lay_arcs(both_ways_or_half_circle, {{segment, extend_segment}, {arc, extend_arc}});
}

void arcs_of_radius_through_point_tangent_to_segment(tpoint point, tsegment segment, double radius, bool extend) {
  start_construction();
  circles_through_point_tangent_to_line(point, segment.line(), radius);
  lay_arcs(both_ways_or_half_circle, {{point}, {segment, extend}});
}

void arcs_of_radius_through_point_tangent_to_arc(tpoint point, tarc arc, double radius, bool extend) {
  start_construction();
  circles_through_point_tangent_to_circle(point, arc_full_circle(arc), radius);
  lay_arcs(both_ways_or_half_circle, {{point}, {arc, extend}});
}

void arcs_through_two_points_tangent_to_segment(tpoint a, tpoint b, tsegment segment, bool extend) {
  start_construction();
  circles_through_two_points_tangent_to_line(a, b, segment.line());
  lay_arcs(through_each, {{a}, {b}, {segment, extend}});
}

void arcs_through_two_points_tangent_to_arc(tpoint a, tpoint b, tarc arc, bool extend) {
  start_construction();
  circles_through_two_points_tangent_to_circle(a, b, arc_full_circle(arc));
  lay_arcs(through_each, {{a}, {b}, {arc, extend}});
}

void arcs_through_point_tangent_to_segment_and_arc(tpoint point, tsegment segment, tarc arc, bool extend_segment,
                                                   bool extend_arc) {
  start_construction();
  circles_through_point_tangent_to_line_and_circle(point, segment.line(), arc_full_circle(arc));
  lay_arcs(through_each, {{point}, {segment, extend_segment}, {arc, extend_arc}});
}

void arcs_through_point_tangent_to_two_arcs(tpoint point, tarc a, tarc b, bool extend_a, bool extend_b) {
  start_construction();
  circles_through_point_tangent_to_two_circles(point, arc_full_circle(a), arc_full_circle(b));
  lay_arcs(through_each, {{point}, {a, extend_a}, {b, extend_b}});
}

void arcs_through_point_tangent_to_two_segments(tpoint point, tsegment a, tsegment b, bool extend_a, bool extend_b) {
  start_construction();
  circles_through_point_tangent_to_two_lines(point, a.line(), b.line());
  lay_arcs(through_each, {{point}, {a, extend_a}, {b, extend_b}});
}

void arcs_tangent_to_two_segments_and_arc(tsegment a, tsegment b, tarc arc, bool extend_a, bool extend_b,
                                          bool extend_arc) {
  start_construction();
  circles_tangent_to_two_lines_and_circle(a.line(), b.line(), arc_full_circle(arc));
  lay_arcs(through_each, {{a, extend_a}, {b, extend_b}, {arc, extend_arc}});
}

void arcs_tangent_to_segment_and_two_arcs(tsegment segment, tarc a, tarc b, bool extend_segment, bool extend_a,
                                          bool extend_b) {
  start_construction();
  circles_tangent_to_line_and_two_circles(segment.line(), arc_full_circle(a), arc_full_circle(b));
  lay_arcs(through_each, {{segment, extend_segment}, {a, extend_a}, {b, extend_b}});
}

void arcs_tangent_to_three_arcs(tarc a, tarc b, tarc c, bool extend_a, bool extend_b, bool extend_c) {
  start_construction();
  circles_tangent_to_three_circles(arc_full_circle(a), arc_full_circle(b), arc_full_circle(c));
  lay_arcs(through_each, {{a, extend_a}, {b, extend_b}, {c, extend_c}});
}

void arc_tangent_to_three_segments(tsegment a, tsegment b, tsegment c, bool extend_a, bool extend_b, bool extend_c) {
  start_construction();
  circles_tangent_to_three_lines(a.line(), b.line(), c.line());
  lay_arcs(through_each_of_triangle, {{a, extend_a}, {b, extend_b}, {c, extend_c}});
}

}  // namespace kv
