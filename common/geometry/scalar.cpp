#include "common/geometry/scalar.hpp"

#include <cmath>

namespace kv {

namespace {
constexpr double tolerance = 1e-5;
}  // namespace

double rad_to_deg(double radians) { return radians * 180 / pi; }
double deg_to_rad(double degrees) { return pi * degrees / 180; }
double tangent(double angle) { return std::sin(angle) / std::cos(angle); }

double arcsin(double x) {
  if (std::abs(1 - std::abs(x)) <= tolerance) return std::copysign(pi / 2, x);
  return std::atan(x / std::sqrt(std::abs(1 - x * x)));
}

double arccos(double x) {
  if (std::abs(x) <= tolerance) return pi / 2;
  const double angle = std::atan(std::sqrt(std::abs(1 - x * x)) / x);
  return x < 0 ? angle + pi : angle;
}

double power(double base, double exponent) { return std::abs(base) > tolerance ? std::pow(base, exponent) : 0; }

troots solve_quadratic(double a, double b, double c) {
  if (std::abs(a) <= tolerance) {
    if (std::abs(b) <= tolerance) return {};
    return {1, -c / b, -c / b};
  }
  const double discriminant = b * b - 4 * a * c;
  if (discriminant <= -tolerance) return {};
  if (discriminant <= tolerance) return {1, -b / (2 * a), -b / (2 * a)};
  // The root whose terms add up is exact; the other follows from their product, where its own terms would cancel.
  const double root = std::sqrt(discriminant);
  const double q = b < 0 ? (root - b) / 2 : -(root + b) / 2;
  return b < 0 ? troots{2, q / a, c / q} : troots{2, c / q, q / a};
}

}  // namespace kv
