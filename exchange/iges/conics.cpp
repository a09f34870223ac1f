#include "exchange/iges/conics.hpp"

#include "common/geometry/scalar.hpp"

#include <algorithm>
#include <cmath>
#include <optional>

namespace kv {

namespace {

// Nothing here compares with a fixed length or value: the coefficients may have any common factor, the curve any size.

double quadratic_part(const tconic& k, const tpoint& p) { return k.a * p.x * p.x + k.b * p.x * p.y + k.c * p.y * p.y; }

double value_at(const tconic& k, const tpoint& p) { return quadratic_part(k, p) + k.d * p.x + k.e * p.y + k.f; }

tpoint gradient_at(const tconic& k, const tpoint& p) {
  return {2 * k.a * p.x + k.b * p.y + k.d, 2 * k.c * p.y + k.b * p.x + k.e};
}

double discriminant(const tconic& k) { return k.a * k.c - k.b * k.b / 4; }

// The corner is where the tangents at both ends meet.
tnurbs piece(const tpoint& start, const tpoint& corner, const tpoint& end, double weight, double z) {
  return {2, {{start.x, start.y, z}, {corner.x, corner.y, z}, {end.x, end.y, z}}, {}, {1, weight, 1}};
}

// --- parabolas and hyperbolas

std::optional<tpoint> corner_between(const tconic& conic, const tpoint& start, const tpoint& end) {
  const tpoint first = gradient_at(conic, start), last = gradient_at(conic, end);
  const double sine = cross(first, last);
  if (!(std::abs(sine) > 1e-12 * std::sqrt(dot(first, first) * dot(last, last)))) return {};
  return start + dot(last, end - start) / sine * tpoint{-first.y, first.x};
}

// The shoulder point, between the middle of the chord and the corner, divides that way as the weight to 1.
std::optional<double> hyperbola_weight(const tconic& conic, const tpoint& middle, const tpoint& corner) {
  const tpoint way = corner - middle;
  const double a = quadratic_part(conic, way), b = dot(gradient_at(conic, middle), way), c = value_at(conic, middle);
  const double q = -(b + std::copysign(std::sqrt(b * b - 4 * a * c), b)) / 2;
  for (const double share : {c / q, q / a})
    if (share > 0 && share < 1 - 1e-6) return share / (1 - share);
  return {};
}

// --- ellipses

// From 0 up to a whole turn.
double turn_between(double from, double to) { return to - from - 2 * pi * std::floor((to - from) / (2 * pi)); }

// The image of a circle: centre + u cos t + v sin t, counter-clockwise.
struct tellipse {
  tpoint centre, u, v;

  tpoint point(double t, double beyond = 1) const { return centre + beyond * (std::cos(t) * u + std::sin(t) * v); }
  double parameter(const tpoint& p) const { return std::atan2(cross(u, p - centre), cross(p - centre, v)); }
  double direction(const tpoint& p) const { return std::atan2(p.y - centre.y, p.x - centre.x); }
};

std::optional<tellipse> ellipse_of(const tconic& k) {
  const double q = discriminant(k);
  const tpoint centre = 1 / (4 * q) * tpoint{k.b * k.e - 2 * k.c * k.d, k.b * k.d - 2 * k.a * k.e};
  const double depth = -value_at(k, centre);
  if (!(depth / k.a > 0)) return {};
  const double top = std::sqrt(depth * k.a / q);
  return tellipse{centre, {std::sqrt(depth / k.a), 0}, {-k.b / (2 * k.a) * top, top}};
}

// The start, the extreme points that lie well inside the arc, the end.
std::vector<tpoint> break_points(const tellipse& ellipse, const tpoint& start, const tpoint& end) {
  const double margin = deg_to_rad(5), from = ellipse.direction(start);
  auto turn_to = [&](const tpoint& point) { return turn_between(from, ellipse.direction(point)); };
  const double sweep = turn_to(end) < 1e-5 ? 2 * pi : turn_to(end);
  const double right = std::atan2(ellipse.v.x, ellipse.u.x);

  std::vector<tpoint> points{start};
  for (const double t : {right, pi / 2, right + pi, -pi / 2})
    if (const tpoint extreme = ellipse.point(t); turn_to(extreme) > margin && turn_to(extreme) < sweep - margin)
      points.push_back(extreme);
  std::ranges::sort(points, {}, turn_to);
  points.push_back(end);
  return points;
}

std::vector<tnurbs> ellipse_pieces(const tellipse& ellipse, const std::vector<tpoint>& breaks, double z) {
  const double widest = deg_to_rad(150);  // towards half a turn the corner runs away
  std::vector<tnurbs> pieces;
  for (std::size_t i = 0; i + 1 < breaks.size(); ++i) {
    const double from = ellipse.parameter(breaks[i]), span = turn_between(from, ellipse.parameter(breaks[i + 1]));
    if (!(span > 0)) continue;
    const int parts = static_cast<int>(span / widest) + 1;
    const double half = span / parts / 2, weight = std::cos(half);
    for (int part = 0; part < parts; ++part) {
      const double t = from + (2 * part + 1) * half;
      pieces.push_back(piece(part == 0 ? breaks[i] : ellipse.point(t - half), ellipse.point(t, 1 / weight),
                             part + 1 == parts ? breaks[i + 1] : ellipse.point(t + half), weight, z));
    }
  }
  return pieces;
}

}  // namespace

std::vector<tnurbs> conic_pieces(tconic conic, const tpoint& start, const tpoint& end, double z) {
  const double factor = std::max({std::abs(conic.a), std::abs(conic.b), std::abs(conic.c)});
  if (factor == 0) return {};
  for (double* coefficient : {&conic.a, &conic.b, &conic.c, &conic.d, &conic.e, &conic.f}) *coefficient /= factor;

  const double trace = conic.a + conic.c;
  const bool parabola = std::abs(discriminant(conic)) <= 1e-6 * trace * trace;
  if (!parabola && discriminant(conic) > 0) {
    const auto ellipse = ellipse_of(conic);
    if (!ellipse) return {};
    return ellipse_pieces(*ellipse, break_points(*ellipse, start, end), z);
  }
  const auto corner = corner_between(conic, start, end);
  if (!corner) return {};
  const auto weight = parabola ? 1 : hyperbola_weight(conic, 0.5 * (start + end), *corner);
  if (!weight) return {};
  return {piece(start, *corner, end, *weight, z)};
}

}  // namespace kv
