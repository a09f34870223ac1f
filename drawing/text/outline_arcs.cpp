#include "drawing/text/outline_arcs.hpp"

#include "common/geometry/scalar.hpp"
#include "drawing/curves/approximation.hpp"

namespace kv {

std::vector<telement> arcs_along(std::span<const tbezier> curves, double tolerance, double kink) {
  std::vector<double> boundaries{0}, coefficients;
  for (const auto& [a, b, c, d] : curves) {
    const tpoint powers[] = {a, 3 * (b - a), 3 * (c - 2 * b + a), d - 3 * c + 3 * b - a};
    for (const tpoint& power : powers) coefficients.push_back(power.x);
    for (const tpoint& power : powers) coefficients.push_back(power.y);
    coefficients.insert(coefficients.end(), std::size(powers), 0);
    boundaries.push_back(static_cast<double>(boundaries.size()));
  }
  const auto curve = spline_init_polynomial(3, boundaries, coefficients);
  if (!curve) return {};
  const auto arcs = spline_approximate(*curve, {.max_radius = 100,
                                                .max_error = tolerance,
                                                .angle_tolerance = deg_to_rad(kink),
                                                .grouping = true,
                                                .merging = true});
  if (!arcs) return {};
  const auto elements = arcs->elements();
  return {elements.begin(), elements.end()};
}

}  // namespace kv
