#pragma once
// Free-form curves: polynomial pieces, or quotients of them, that follow each other in one parameter t.
#include "common/records/plane_figures.hpp"

#include <optional>
#include <span>
#include <utility>
#include <vector>

namespace kv {

struct tpoint3 {
  double x = 0, y = 0, z = 0;
  tpoint plane() const { return {x, y}; }
  friend bool operator==(const tpoint3&, const tpoint3&) = default;
};

// How a point runs along a curve: its derivatives by t.
struct tcurve_motion {
  tpoint3 point, velocity, acceleration;
};

// Seen from above.
struct tcurvature {
  double radius = 0;
  tpoint centre;
  tpoint3 point;
};

// Where two pieces meet, both answer: the one before t or the one behind it.
enum class tside { before, behind };

// Piece k runs from boundary k to boundary k + 1. Its coefficients are those of x, y, z and, when rational, of the
// weight by which the three are divided: degree + 1 each, the constant one first, counted from the start of the piece.
struct tspline_pieces {
  int degree = 0;
  bool rational = false, closed = false;
  std::vector<double> boundaries, coefficients;
};

class tspline_curve {
 public:
  static constexpr int highest_degree = 16;

  explicit tspline_curve(tspline_pieces pieces) : pieces_(std::move(pieces)) {}

  bool is_closed() const { return pieces_.closed; }
  int degree() const { return pieces_.degree; }
  int piece_count() const { return static_cast<int>(pieces_.boundaries.size()) - 1; }
  double t_start() const { return pieces_.boundaries.front(); }
  double t_end() const { return pieces_.boundaries.back(); }
  // Rising: entry k is where piece k starts, the last one where the curve ends.
  std::span<const double> boundaries() const { return pieces_.boundaries; }

  // Beyond its ends the curve goes on as its first and its last piece.
  tpoint3 eval(double t) const { return motion(t).point; }
  tcurve_motion motion(double t, tside side = tside::before) const;
  // The unit vector along the curve; none where the point stands still.
  std::optional<tpoint3> tangent(double t) const;
  // None where the curve runs straight or vertically.
  std::optional<tcurvature> curvature(double t) const;

 private:
  tspline_pieces pieces_;
};

// These give no curve for a degree below 1 or above 16, too few points, counts that don't fit together, falling knots,
// weights that lead it through infinity, numbers that are not finite or too large, and when the memory does not
// suffice.

// A B-spline, or with weights a NURBS curve. Without knots they are evenly spaced and the curve runs from the first
// control point to the last. Knots may leave out their repetitions at both ends. A closed curve need not repeat its
// first control point.
std::optional<tspline_curve> spline_init_nurbs(int degree, std::span<const tpoint3> points,
                                               std::span<const double> knots = {}, std::span<const double> weights = {},
                                               bool closed = false);
// The smooth cubic curve through the points, with a given direction at either end: a unit vector, all 0 for none. None
// when neighbours coincide.
std::optional<tspline_curve> spline_init_fit(std::span<const tpoint3> points, const tpoint3& start_tangent = {},
                                             const tpoint3& end_tangent = {});
// Polynomial pieces between the boundaries. The coefficients of each: x, y, z, the constant one first, counted from the
// start of the piece.
std::optional<tspline_curve> spline_init_polynomial(int degree, std::span<const double> boundaries,
                                                    std::span<const double> coefficients);

}  // namespace kv
