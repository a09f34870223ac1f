#pragma once
// Arcs that leave one place in a given direction and arrive at another in a given direction.
#include "common/geometry/foundations.hpp"

namespace kv {

// A point of a curve with its direction, a unit vector.
struct tdirected {
  tpoint point, way;
  double angle() const { return vector_angle(way.x, way.y); }
};

using tsmooth_arcs = tgeo_results<telement, 2>;
// From a to b: a segment where the directions hardly differ, one arc where that fits, else two that meet in the
// direction of the middle. None where the curve turns to both sides. An arc beyond the radius becomes a segment; what
// is shorter than 0.00001 is left out.
tsmooth_arcs smooth_arcs(const tdirected& a, const tdirected& middle, const tdirected& b, double max_radius);

}  // namespace kv
