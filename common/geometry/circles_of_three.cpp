#include "common/geometry/circles_of_three.hpp"

#include "common/geometry/collect.hpp"
#include "common/geometry/lines.hpp"

#include <algorithm>
#include <cmath>
#include <optional>

// A circle about (x, y) of radius rho is a point of a space. There, what touches a line lies on a plane. What touches a
// circle (c, r) lies on the cone |(x, y) - c| = rho + r: from outside for a positive r, one inside the other for a
// negative one; a given point is a circle of radius 0. Two cones meet in a plane. So three conditions come down to a
// straight line that pierces a cone in up to two points.
//
// The origin is the centre of that cone: far from it the squares would eat up the digits.

namespace kv {
namespace {

struct tvector {
  double x = 0, y = 0, rho = 0;
};
tvector operator+(const tvector& a, const tvector& b) { return {a.x + b.x, a.y + b.y, a.rho + b.rho}; }
tvector operator*(double k, const tvector& a) { return {k * a.x, k * a.y, k * a.rho}; }
double dot(const tvector& a, const tvector& b) { return a.x * b.x + a.y * b.y + a.rho * b.rho; }
tvector cross(const tvector& a, const tvector& b) {
  return {a.y * b.rho - a.rho * b.y, a.rho * b.x - a.x * b.rho, a.x * b.y - a.y * b.x};
}

// The points v with dot(normal, v) = distance.
struct tplane {
  tvector normal;
  double distance = 0;
};
tplane operator*(double k, const tplane& plane) { return {k * plane.normal, k * plane.distance}; }

// Centres on the line, whatever the radius.
tplane centred_on(const tline& line, const tpoint& origin) {
  return {{std::sin(line.angle), -std::cos(line.angle), 0}, -signed_distance_to_line(origin, line)};
}

// Circles on the right of the line have a positive rho.
tplane touching(const tline& line, const tpoint& origin) {
  tplane plane = centred_on(line, origin);
  plane.normal.rho = -1;
  return plane;
}

tplane touching_both(const tcircle& a, const tcircle& b) {
  const auto power = [](const tcircle& c) { return dot(c.centre, c.centre) - c.radius * c.radius; };
  const auto [x, y] = b.centre - a.centre;
  return {{x, y, b.radius - a.radius}, (power(b) - power(a)) / 2};
}

// The circles on two planes. Their centres move towards growing x, or towards growing y when they stand above each
// other. That coordinate decides on the order of the solutions, and on what is too small to count.
struct tfamily {
  tvector foot, direction;
  bool vertical = false;
  // Its change along the way; for centres on a steep line not so small that rounding would decide instead.
  double rate() const { return std::max(vertical ? direction.y : direction.x, 0.03); }
};

std::optional<tfamily> family_of(const tplane& a, const tplane& b, double least_change = geo_tolerance) {
  const tvector way = cross(a.normal, b.normal);
  const bool vertical = std::abs(way.x) <= least_change;
  if (vertical && std::abs(way.y) <= geo_tolerance) return std::nullopt;
  const double square = dot(way, way), forward = std::copysign(1 / std::sqrt(square), vertical ? way.y : way.x);
  const tvector foot = a.distance * cross(b.normal, way) + b.distance * cross(way, a.normal);
  return tfamily{1 / square * foot, forward * way, vertical};
}

struct torder {
  bool turned = false;  // the two circles in the opposite order
  // Up to here the leading coefficient counts as 0: one circle has then grown into a line.
  double least = geo_tolerance;
  bool keeps_other = true;
};

// Those that touch the circle about the origin; through it when it is a point.
void append_touching(const tpoint& origin, double radius, const std::optional<tfamily>& family,
                     const torder& order = {}) {
  if (!family) return;
  const auto& [foot, way, vertical] = *family;
  // (rho + radius)^2 - x^2 - y^2 = a t^2 + b t + c, t being the distance from the foot.
  const double reach = foot.rho + radius;
  const double a = way.rho * way.rho - way.x * way.x - way.y * way.y;
  const double b = 2 * (way.rho * reach - way.x * foot.x - way.y * foot.y);
  const double c = reach * reach - foot.x * foot.x - foot.y * foot.y;
  const auto append_at = [&](double t) {
    const auto [x, y, rho] = foot + t * way;
    append_circle(origin + tpoint{x, y}, radius == 0 ? std::hypot(x, y) : std::abs(rho));
  };

  const double discriminant = b * b - 4 * a * c, rate = family->rate(), limit = geo_tolerance * rate * rate;
  const double sum = -(b + std::copysign(std::sqrt(std::max(discriminant, 0.0)), b)) / 2;  // loses no digits
  if (std::abs(a) <= order.least * rate * rate) {
    if (order.keeps_other && discriminant >= 0 && std::abs(b) > geo_tolerance * rate) append_at(c / sum);
  } else if (std::abs(discriminant) < limit) {
    append_at(-b / (2 * a));
  } else if (discriminant > 0) {
    const bool sum_first = std::signbit(b) != order.turned;
    append_at(sum_first ? sum / a : c / sum);
    append_at(sum_first ? c / sum : sum / a);
  }
}

// The ways to touch two circles, as signs of their radii.
struct tway {
  double a, b;
};
constexpr tway touching_ways[] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};

// What touches three equal circles alike is centred between their centres.
void circles_around_equal(const tarc& a, const tarc& b, const tarc& c) {
  circle_through_three_points(a.centre, b.centre, c.centre);
  if (geo_error != 0) return;
  const tarc middle = geo_circles[0];
  geo_circles.restart();
  append_circle(middle.centre, middle.radius + a.radius);
  append_circle(middle.centre, std::abs(middle.radius - a.radius));
}

}  // namespace

void circle_through_three_points(tpoint a, tpoint b, tpoint c) {
  geo_circles.restart();
  perpendicular_bisector(a, b);
  const tline of_ab = geo_lines[1];
  if (geo_error == 0) perpendicular_bisector(a, c);
  if (geo_error == 0)
    for (const tpoint& centre : lines_meeting(of_ab, geo_lines[1]).points)
      append_circle(centre, point_distance(centre, a));
  finish_circles(geo_fault::points_coincide);
}

void circles_tangent_to_three_lines(tline a, tline b, tline c) {
  geo_circles.restart();
  angle_bisectors(a, b);
  const auto of_ab = geo_lines;
  angle_bisectors(b, c);
  for (const tline& second : geo_lines)
    for (const tline& first : of_ab)
      for (const tpoint& centre : lines_meeting(first, second).points)
        append_circle(centre, std::abs(signed_distance_to_line(centre, a)));
  finish_circles(geo_fault::lines_are_parallel);
}

void circles_through_two_points_tangent_to_line(tpoint a, tpoint b, tline line) {
  geo_circles.restart();
  const auto family = family_of(touching_both({}, {b - a}), touching(line, a));
  // Between points on one level even the slightest slope of the line makes a second circle, however large.
  const double least = family && family->vertical ? geo_tolerance * geo_tolerance : geo_tolerance;
  append_touching(a, 0, family, {.turned = true, .least = least});
  if (geo_circles.empty()) geo_error = geo_fault::no_solution;
}

void circles_through_two_points_tangent_to_circle(tpoint a, tpoint b, tarc circle) {
  geo_circles.restart();
  if (circle.radius > geo_tolerance && !same_point(a, b)) {
    const tplane through_both = 1 / point_distance(a, b) * touching_both({}, {b - a});
    append_touching(a, 0,
                    family_of(through_both, 1 / circle.radius * touching_both({}, {circle.centre - a, circle.radius})));
  }
  if (geo_circles.empty()) geo_error = geo_fault::no_solution;
}

void circles_through_point_tangent_to_line_and_circle(tpoint point, tline line, tarc circle) {
  geo_circles.restart();
  if (sign_tol(signed_distance_to_line(point, line)) < 0) line.angle = normalize_angle(line.angle - pi);
  for (double radius : {circle.radius, -circle.radius}) {
    const tplane touching_circle = 2 * touching_both({}, {circle.centre - point, radius});
    append_touching(point, 0, family_of(touching(line, point), touching_circle), {.turned = true});
  }
  finish_circles(geo_fault::no_solution);
}

void circles_through_point_tangent_to_two_circles(tpoint point, tarc a, tarc b) {
  geo_circles.restart();
  if (sign_tol(a.radius) != 0 && sign_tol(b.radius) != 0) {
    for (double radius : {a.radius, -a.radius}) {
      const tcircle first{a.centre - point, radius}, second{b.centre - point, b.radius};
      append_touching(point, 0, family_of(2 / radius * touching_both({}, first), touching_both(first, second), 0.0005));
    }
  }
  finish_circles(geo_fault::no_solution);
}

void circles_through_point_tangent_to_two_lines(tpoint point, tline a, tline b) {
  geo_circles.restart();
  angle_bisectors(a, b);
  for (const tline& bisector : geo_lines) {
    const auto family = family_of(centred_on(bisector, point), touching(a, point), vertical_tolerance);
    append_touching(point, 0, family, {.turned = true, .keeps_other = !family->vertical});
  }
  finish_circles(geo_fault::no_solution);
}

void circles_tangent_to_two_lines_and_circle(tline a, tline b, tarc circle) {
  geo_circles.restart();
  angle_bisectors(a, b);
  for (const tline& bisector : geo_lines) {
    const auto family = family_of(centred_on(bisector, circle.centre), touching(a, circle.centre), vertical_tolerance);
    const double first = family->vertical ? circle.radius : -circle.radius;
    for (double radius : {first, -first}) append_touching(circle.centre, radius, family, {.turned = family->vertical});
  }
  finish_circles(geo_fault::no_solution);
}

void circles_tangent_to_line_and_two_circles(tline line, tarc a, tarc b) {
  geo_circles.restart();
  for (const tway& way : touching_ways) {
    const tcircle first{{}, way.a * a.radius}, second{b.centre - a.centre, way.b * b.radius};
    append_touching(a.centre, first.radius,
                    family_of(touching(line, a.centre), 2 * touching_both(first, second), 0.0005));
  }
  finish_circles(geo_fault::no_solution);
}

void circles_tangent_to_three_circles(tarc a, tarc b, tarc c) {
  geo_circles.restart();
  for (const tway& way : touching_ways) {
    if (std::min({a.radius, b.radius, c.radius}) <= geo_tolerance) break;
    const tcircle first{{}, way.a * a.radius}, second{b.centre - a.centre, way.b * b.radius};
    const tcircle third{c.centre - a.centre, c.radius};
    if (sign_tol(first.radius - second.radius) == 0 && sign_tol(first.radius - third.radius) == 0)
      circles_around_equal(a, b, c);
    else append_touching(a.centre, first.radius, family_of(touching_both(first, second), touching_both(first, third)));
  }
  finish_circles(geo_fault::no_solution);
}

}  // namespace kv
