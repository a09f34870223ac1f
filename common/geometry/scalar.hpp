#pragma once
// Scalar functions with the tolerances that the whole system counts on. Angles are radians unless said otherwise.
#include <numbers>

namespace kv {

inline constexpr double pi = std::numbers::pi;

double rad_to_deg(double radians);
double deg_to_rad(double degrees);
double tangent(double angle);
// Neither fails for an argument slightly beyond -1 or 1. Within 1e-5 of its ends arcsin gives the end, pi/2 or -pi/2;
// within 1e-5 of 0 arccos gives pi/2.
double arcsin(double x);
double arccos(double x);
// For a base that is not negative; 0 when the base is within 1e-5 of 0.
double power(double base, double exponent);

// The real roots of a x^2 + b x + c = 0; the one with the positive square root comes first, a single one stands twice.
struct troots {
  int count = 0;
  double x1 = 0, x2 = 0;
};
troots solve_quadratic(double a, double b, double c);

}  // namespace kv
