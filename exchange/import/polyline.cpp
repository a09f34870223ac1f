#include "exchange/import/polyline.hpp"

#include "common/geometry/foundations.hpp"
#include "exchange/import/imported_elements.hpp"

#include <cmath>

namespace kv {

std::optional<telement> polyline_piece(const tpoint& from, const tpoint& to, double bulge) {
  if (same_point(from, to)) return {};
  const telement chord = segment_element(segment_between(from, to));
  if (std::abs(4 * std::atan(bulge)) <= geo_tolerance) return chord;
  const double radius = point_distance(from, to) * (1 / bulge + bulge) / 4;
  if (std::abs(radius) >= largest_imported_radius) return chord;

  const tpoint way = to - from, centre = middle_of(from, to) + (1 / bulge - bulge) / 4 * tpoint{-way.y, way.x};
  return arc_element({centre, direction_from(centre, from), direction_from(centre, to), radius});
}

}  // namespace kv
