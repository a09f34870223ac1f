#include "exchange/dwg/shapes/shapes.hpp"

#include "common/geometry/foundations.hpp"
#include "exchange/import/imported_elements.hpp"

#include <utility>

namespace kv::dwg {

tconic circular_arc(const tpoint3& centre, double radius, const tpoint3& normal, double start, double end) {
  const tsystem own = own_system(normal);
  return {centre, radius * own.x_axis, radius * own.y_axis, start, end};
}

tconic elliptic_arc(const tpoint3& centre, const tpoint3& major, const tpoint3& normal, double ratio, double start,
                    double end) {
  return {centre, major, ratio * cross(unit(normal), major), start, end};
}

std::optional<tconic> arc_through(const tpoint3& start, const tpoint3& between, const tpoint3& end) {
  const tpoint3 a = between - start, b = end - start, normal = cross(a, b);
  const double size = length(normal);
  if (!(size > 1e-9 * length(a) * length(b))) return {};
  const tpoint3 to_centre = 1 / (2 * size * size) * cross(dot(a, a) * b - dot(b, b) * a, normal);
  tconic arc = elliptic_arc(start + to_centre, -1 * to_centre, 1 / size * normal, 1, 0, 0);
  arc.end = parameter_on(arc, end);
  return arc;
}

double parameter_on(const tconic& conic, const tpoint3& point) {
  const tpoint3 way = point - conic.centre;
  return std::atan2(dot(way, conic.minor) / dot(conic.minor, conic.minor),
                    dot(way, conic.major) / dot(conic.major, conic.major));
}

tshape piece_of(const tpolyline& polyline, std::size_t piece) {
  tpoint3 from = polyline.vertices[piece].point, to = polyline.end_of(piece);
  const double bulge = std::abs(polyline.vertices[piece].bulge), sweep = 4 * std::atan(bulge);
  if (sweep <= geo_tolerance || length(to - from) * (1 / bulge + bulge) / 4 >= largest_imported_radius)
    return tstraight{from, to};
  if (polyline.vertices[piece].bulge < 0) std::swap(from, to);
  const tpoint3 centre = 0.5 * (from + to) + (1 / bulge - bulge) / 4 * cross(polyline.normal, to - from);
  return elliptic_arc(centre, from - centre, polyline.normal, 1, 0, sweep);
}

void move_curve(tshape& shape, const tsystem& matrix) {
  if (auto* straight = std::get_if<tstraight>(&shape)) {
    *straight = {matrix(straight->start), matrix(straight->end)};
  } else if (auto* conic = std::get_if<tconic>(&shape)) {
    *conic = {matrix(conic->centre), matrix.way(conic->major), matrix.way(conic->minor), conic->start, conic->end};
  } else if (auto* spline = std::get_if<tnurbs>(&shape)) {
    for (tpoint3& point : spline->points) point = matrix(point);
  }
}

}  // namespace kv::dwg
