#include "exchange/import/curves.hpp"

#include "common/geometry/scalar.hpp"

#include <algorithm>
#include <array>
#include <cmath>

namespace kv {

tnurbs ellipse_to_curve(const tpoint& centre, const tpoint& major, const tpoint& minor, double start, double span) {
  tnurbs curve{.degree = 2};
  if (!(std::abs(span) > 0)) return curve;
  span = std::clamp(span, -2 * pi, 2 * pi);
  const int pieces = std::max(1, static_cast<int>(std::ceil(std::abs(span) / (pi / 2) - 1e-9)));
  const double half = span / pieces / 2;
  // Points of the ellipse, and between them the corners where their tangents meet.
  for (int i = 0; i <= 2 * pieces; ++i) {
    const double t = start + i * half, weight = i % 2 == 0 ? 1 : std::cos(half);
    const tpoint point = centre + 1 / weight * (std::cos(t) * major + std::sin(t) * minor);
    curve.points.push_back({point.x, point.y, 0});
    curve.weights.push_back(weight);
  }
  for (int i = 0; i <= pieces; ++i) curve.knots.insert(curve.knots.end(), i == 0 || i == pieces ? 3 : 2, i);
  return curve;
}

void append_bezier_piece(tnurbs& curve, std::span<const tpoint3> points, double from, double to) {
  if (curve.knots.empty()) curve.knots.assign(points.size(), from);
  curve.knots.insert(curve.knots.end(), points.size(), to);
  curve.points.insert(curve.points.end(), points.begin(), points.end());
}

tnurbs curve_through_points(std::span<const tpoint3> points, const tpoint3& start_tangent, const tpoint3& end_tangent) {
  tnurbs curve{.degree = 3};
  const auto fitted = spline_init_fit(points, start_tangent, end_tangent);
  if (!fitted) return curve;
  auto ahead = [](const tcurve_motion& at, double t) {
    return tpoint3{at.point.x + t * at.velocity.x, at.point.y + t * at.velocity.y, at.point.z + t * at.velocity.z};
  };
  const auto boundaries = fitted->boundaries();
  for (std::size_t k = 0; k + 1 < boundaries.size(); ++k) {
    const double from = boundaries[k], to = boundaries[k + 1], third = (to - from) / 3;
    const tcurve_motion start = fitted->motion(from, tside::behind), end = fitted->motion(to, tside::before);
    append_bezier_piece(curve, std::array{start.point, ahead(start, third), ahead(end, -third), end.point}, from, to);
  }
  return curve;
}

tapproximation ellipse_approximation(double deviation) {
  return {.max_error = deviation, .angle_tolerance = deg_to_rad(0.05)};
}

tapproximation spline_approximation(const timport_options& options) {
  return {.max_error = options.deviation,
          .angle_tolerance = deg_to_rad(0.2),
          .grouping = true,
          .merging = options.simplify};
}

}  // namespace kv
