#pragma once
// Ellipses and splines of all formats in one exact form. A matrix moves such a curve by moving its control points, so
// it is replaced by arcs and lines only once, in its final place and size.
#include "drawing/curves/approximation.hpp"
#include "exchange/import/import_options.hpp"

#include <span>
#include <vector>

namespace kv {

// As spline_init_nurbs takes it. One that it refuses gives no element.
struct tnurbs {
  int degree = 0;
  std::vector<tpoint3> points;
  std::vector<double> knots, weights;
  bool closed = false;
};

// The points centre + major cos t + minor sin t, for t from the start through the span, which may be negative and
// counts up to a whole turn. The two ways need not stand square to each other.
tnurbs ellipse_to_curve(const tpoint& centre, const tpoint& major, const tpoint& minor, double start, double span);
// The curve of spline_init_fit.
tnurbs curve_through_points(std::span<const tpoint3> points, const tpoint3& start_tangent = {},
                            const tpoint3& end_tangent = {});
// Continues a curve without weights by a Bézier piece of its degree, which runs from one parameter to the other.
void append_bezier_piece(tnurbs& curve, std::span<const tpoint3> points, double from, double to);

// How closely arcs and lines follow each kind of curve.
tapproximation ellipse_approximation(double deviation);
tapproximation spline_approximation(const timport_options& options);

}  // namespace kv
