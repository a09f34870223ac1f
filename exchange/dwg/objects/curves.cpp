#include "exchange/dwg/objects/curves.hpp"

#include "common/geometry/scalar.hpp"
#include "exchange/dwg/shapes/splines.hpp"

#include <array>
#include <utility>

namespace kv::dwg {

namespace {

// The fewest bits in which the file can tell them.
constexpr unsigned real_bits = 2, point_bits = 6;

tfit_points read_fit_points(tfields& data, unsigned knot_rule, bool closed) {
  using enum tfit_points::tsteps;
  tfit_points fit{.steps = knot_rule == 1 ? root_of_chord : knot_rule == 2 ? even : chord, .closed = closed};
  data.real();
  fit.start_tangent = data.point();
  fit.end_tangent = data.point();
  const std::uint32_t count = data.long_number();
  fit.points.resize(data.holds(count, point_bits) ? count : 0);
  for (tpoint3& point : fit.points) point = data.point();
  return fit;
}

// Knots and points are complete, those of a closed curve too.
tnurbs read_control_points(tfields& data, int degree) {
  data.skip_bits(3);
  data.skip_reals(2);
  const std::uint32_t knots = data.long_number(), points = data.long_number();
  const bool has_weights = data.bit();
  tnurbs spline{.degree = degree};
  spline.knots.resize(data.holds(knots, real_bits) ? knots : 0);
  for (double& knot : spline.knots) knot = data.real();
  spline.points.resize(data.holds(points, point_bits) ? points : 0);
  for (tpoint3& point : spline.points) {
    point = data.point();
    if (has_weights) spline.weights.push_back(data.real());
  }
  return spline;
}

// Answers which edges are hidden.
unsigned read_corners(tfields& data, std::array<tpoint3, 4>& corners) {
  if (data.version() < r2000) {
    for (tpoint3& corner : corners) corner = data.point();
    return data.short_number();
  }
  const bool hides = !data.bit(), flat = data.bit();
  corners[0] = {data.raw_real(), data.raw_real(), flat ? 0 : data.raw_real()};
  for (std::size_t i = 1; i < corners.size(); ++i) {
    const tpoint3& before = corners[i - 1];
    corners[i] = {data.real_near(before.x), data.real_near(before.y), data.real_near(before.z)};
  }
  return hides ? data.short_number() : 0;
}

tpoint3 read_scales(tfields& data) {
  if (data.version() < r2000) return data.point();
  const unsigned form = data.bits(2);
  const double x = form % 2 == 0 ? data.raw_real() : 1;
  return form < 2 ? tpoint3{x, data.real_near(x), data.real_near(x)} : tpoint3{x, x, x};
}

}  // namespace

tstraight read_line(tfields& data) {
  if (data.version() < r2000) return {data.point(), data.point()};
  tstraight line;
  auto read_both = [&](double tpoint3::*coordinate) {
    line.start.*coordinate = data.raw_real();
    line.end.*coordinate = data.real_near(line.start.*coordinate);
  };
  const bool flat = data.bit();
  read_both(&tpoint3::x);
  read_both(&tpoint3::y);
  if (!flat) read_both(&tpoint3::z);
  return line;
}

tconic read_circle(tfields& data) {
  const tpoint3 centre = data.point();
  const double radius = data.real();
  data.skip_thickness();
  const tpoint3 normal = data.normal();
  return circular_arc(own_system(normal)(centre), radius, normal, 0, 2 * pi);
}

tconic read_arc(tfields& data) {
  tconic arc = read_circle(data);
  arc.start = data.real();
  arc.end = data.real();
  return arc;
}

tconic read_ellipse(tfields& data) {
  const tpoint3 centre = data.point(), major = data.point(), normal = data.point();
  const double ratio = data.real(), start = data.real(), end = data.real();
  return elliptic_arc(centre, major, normal, ratio, start, end);
}

tpolyline read_light_polyline(tfields& data) {
  constexpr unsigned has_normal = 1, has_thickness = 2, has_width = 4, has_elevation = 8, has_bulges = 16,
                     has_widths = 32, closed = 512, has_vertex_numbers = 1024;
  const unsigned flags = data.short_number();
  if (flags & has_width) data.real();
  const double elevation = flags & has_elevation ? data.real() : 0;
  if (flags & has_thickness) data.real();
  const tsystem own = own_system(flags & has_normal ? data.point() : world_z);
  const std::uint32_t count = data.long_number(), bulges = flags & has_bulges ? data.long_number() : 0;
  if ((flags & has_vertex_numbers) && data.version() >= r2010) data.long_number();
  if (flags & has_widths) data.long_number();

  tpolyline polyline{.normal = own.z_axis, .closed = (flags & closed) != 0};
  polyline.vertices.resize(data.holds(count, 2 * real_bits) ? count : 0);
  tpoint at;
  for (std::size_t i = 0; i < polyline.vertices.size(); ++i) {
    at = i == 0 || data.version() < r2000 ? data.raw_point() : tpoint{data.real_near(at.x), data.real_near(at.y)};
    polyline.vertices[i].point = own({at.x, at.y, elevation});
  }
  for (std::size_t i = 0; i < bulges && i < polyline.vertices.size(); ++i) polyline.vertices[i].bulge = data.real();
  return polyline;
}

tnurbs read_spline(tfields& data) {
  constexpr unsigned closed = 4, has_fit_points = 8, own_knots = 15;
  bool fitted = data.long_number() == 2;
  unsigned flags = 0, knot_rule = 0;
  if (data.version() >= r2013) {
    flags = data.long_number();
    knot_rule = data.long_number();
    fitted = (flags & has_fit_points) && knot_rule != own_knots;
  }
  const auto degree = static_cast<int>(data.long_number());
  return fitted ? fitted_spline(read_fit_points(data, knot_rule, flags & closed)) : read_control_points(data, degree);
}

tpolyline read_quadrangle(tfields& data) {
  data.skip_thickness();
  const double elevation = data.real();
  const std::array corners{data.raw_point(), data.raw_point(), data.raw_point(), data.raw_point()};
  const tsystem own = own_system(data.normal());
  tpolyline outline{.normal = own.z_axis, .closed = true};
  for (const std::size_t i : {0, 1, 3, 2}) outline.vertices.push_back({own({corners[i].x, corners[i].y, elevation})});
  return outline;
}

std::vector<tstraight> read_face(tfields& data) {
  std::array<tpoint3, 4> corners;
  const unsigned hidden = read_corners(data, corners);
  std::vector<tstraight> edges;
  for (std::size_t i = 0; i < corners.size(); ++i)
    if ((hidden >> i & 1) == 0) edges.push_back({corners[i], corners[(i + 1) % corners.size()]});
  return edges;
}

tinsert read_insert(tfields& data, thandle block) {
  const tpoint3 point = data.point(), scales = read_scales(data);
  const double rotation = data.real();
  const tsystem own = own_system(data.point());
  return {block, own(point), scales, own.z_axis, rotation};
}

}  // namespace kv::dwg
