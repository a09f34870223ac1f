#pragma once
// Machine controls know lines and circles only: a free-form curve becomes a chain of segments and arcs that meet
// smoothly.
#include "drawing/curves/spline.hpp"
#include "drawing/document/object.hpp"

#include <memory>

namespace kv {

struct tapproximation {
  double max_radius = 1000;        // an arc of a larger one becomes a segment
  double max_error = 0.005;        // distance from the curve, at least 1e-5
  double angle_tolerance = 0.001;  // radians from the curve's direction where elements meet
  bool grouping = false;           // fits runs of pieces of similar curvature together, not each by itself
  bool merging = false;            // joins neighbours nearly on one line or circle
};

// An object "SPLINE" outside any document with the elements in the order of the curve, seen from above; null when the
// memory does not suffice.
std::unique_ptr<tdrawing_object> spline_approximate(const tspline_curve& curve, const tapproximation& settings);

}  // namespace kv
