#pragma once
// Writes entities, with their coordinates as the file has them.
#include "common/geometry/scalar.hpp"
#include "exchange/dwg/shapes/shapes.hpp"
#include "exchange/dwg/shapes/splines.hpp"
#include "exchange/dwg/tests/file_writer.hpp"

#include <array>

namespace kv::dwg_test {

inline constexpr tpoint3 up{0, 0, 1}, down{0, 0, -1};

// The heights of the vertices are its elevation.
inline void write_light_polyline(tbit_writer& data, tversion version, const tpolyline& line) {
  const auto& vertices = line.vertices;
  data.shorts({(line.closed ? 512 : 0) + (version >= r2010 ? 1024 : 0) + 63});
  data.reals({0.5, vertices[0].point.z, 7}).point(line.normal).longs({std::ssize(vertices), std::ssize(vertices)});
  data.noughts(version >= r2010 ? 2 : 1);
  for (std::size_t i = 0; i < vertices.size(); ++i) {
    const tpoint3& at = vertices[i].point;
    if (i == 0 || version < r2000) data.raw_reals({at.x, at.y});
    else data.real_near(at.x, vertices[i - 1].point.x).real_near(at.y, vertices[i - 1].point.y);
  }
  for (const tvertex& vertex : vertices) data.reals({vertex.bulge});
}

class tdrawing_writer : public tfile_writer {
 public:
  explicit tdrawing_writer(tversion written = r2018) : tfile_writer(written) {}

  void point(const tpoint3& at) { add(0x1B).data.point(at).thickness().normal(up); }

  tdraft& line(const tpoint3& a, const tpoint3& b) {
    tdraft& entity = add(0x13);
    tbit_writer& data = entity.data;
    const bool flat = a.z == 0 && b.z == 0;
    if (version < r2000) data.point(a).point(b);
    else data.bits(flat).raw_reals({a.x}).real_near(b.x, a.x).raw_reals({a.y}).real_near(b.y, a.y);
    if (version >= r2000 && !flat) data.raw_reals({a.z}).real_near(b.z, a.z);
    data.thickness().normal(up);
    return entity;
  }

  void circle(const tpoint3& centre, double radius, const tpoint3& normal = up) {
    add(0x12).data.point(centre).reals({radius}).thickness().normal(normal);
  }

  void arc(const tpoint3& centre, double radius, double start, double end, const tpoint3& normal = up) {
    add(0x11).data.point(centre).reals({radius}).thickness().normal(normal).reals({start, end});
  }

  void ellipse(const tpoint3& centre, const tpoint3& major, double ratio, double start, double end,
               const tpoint3& normal = up) {
    add(0x23).data.point(centre).point(major).point(normal).reals({ratio, start, end});
  }

  void light_polyline(const tpolyline& shape) {
    write_light_polyline(add(version <= r14 ? add_class("AcDbPolyline", "LWPOLYLINE") : 0x4D).data, version, shape);
  }

  // These two have a frame point behind each vertex.
  tdraft& polyline_2d(const tpolyline& shape) {
    tdraft& entity = add(0x0F);
    entity.data.shorts({4 + shape.closed, 6})
        .reals({2, 3})
        .thickness()
        .reals({shape.vertices[0].point.z})
        .normal(shape.normal);
    for (const auto& [at, bulge] : shape.vertices) {
      tbit_writer& data = add_member(entity, 0x0A).data.bits(8, 8).point({at.x, at.y, 99});
      bulge == 0 ? data.reals({-2, 0}) : data.reals({2, 3, bulge});
      add_member(entity, 0x0A).data.bits(16, 8).point({99, 99, 0}).reals({0, 0, 0});
    }
    return entity;
  }

  void polyline_3d(const std::vector<tpoint3>& points, bool closed) {
    tdraft& entity = add(0x10);
    entity.data.bits(2, 8).bits(closed, 8);
    for (const tpoint3& at : points) {
      add_member(entity, 0x0B).data.bits(32 + 8, 8).point(at);
      add_member(entity, 0x0B).data.bits(32 + 16, 8).point({99, 99, 99});
    }
  }

  void mesh(const std::vector<tpoint3>& points, const std::vector<std::array<int, 4>>& faces) {
    tdraft& entity = add(0x1D);
    entity.data.shorts({std::ssize(points), std::ssize(faces)});
    for (const tpoint3& at : points) add_member(entity, 0x0D).data.bits(192, 8).point(at);
    for (const auto& [a, b, c, d] : faces) add_member(entity, 0x0E).data.shorts({a, b, c, d});
  }

  void face(const std::array<tpoint3, 4>& corners, int hidden) {
    tbit_writer& data = add(0x1C).data;
    if (version < r2000) data.point(corners[0]);
    else data.bits(hidden == 0).bits(0).raw_reals({corners[0].x, corners[0].y, corners[0].z});
    for (std::size_t i = 1; i < 4; ++i) {
      const tpoint3 &at = corners[i], &before = corners[i - 1];
      if (version < r2000) data.point(at);
      else data.real_near(at.x, before.x).real_near(at.y, before.y).real_near(at.z, before.z);
    }
    if (version < r2000 || hidden != 0) data.shorts({hidden});
  }

  void spline(const tnurbs& curve) {
    tbit_writer& data = add(0x24).data.longs({1});
    if (version >= r2013) data.longs({9, 15});
    data.longs({curve.degree})
        .bits(0, 3)
        .reals({1e-7, 1e-7})
        .longs({std::ssize(curve.knots), std::ssize(curve.points)});
    data.bits(!curve.weights.empty());
    for (const double knot : curve.knots) data.reals({knot});
    for (std::size_t i = 0; i < curve.points.size(); ++i) {
      data.point(curve.points[i]);
      if (!curve.weights.empty()) data.reals({curve.weights[i]});
    }
  }

  void spline_through(const tfit_points& fit) {
    tbit_writer& data = add(0x24).data.longs({version >= r2013 ? 1 : 2});
    if (version >= r2013) data.longs({fit.closed ? 13 : 9, static_cast<int>(fit.steps)});
    data.longs({3}).reals({0}).point(fit.start_tangent).point(fit.end_tangent).longs({std::ssize(fit.points)});
    for (const tpoint3& at : fit.points) data.point(at);
  }

  void insert(thandle inserted, const tpoint3& at, double x_scale = 1, double y_scale = 1, double degrees = 0,
              const tpoint3& normal = up) {
    tdraft& entity = add(0x07);
    tbit_writer& data = entity.data.point(at);
    if (version < r2000) data.point({x_scale, y_scale, 1});
    else if (x_scale == y_scale) x_scale == 1 ? data.bits(3, 2) : data.bits(2, 2).raw_reals({x_scale});
    else
      (x_scale == 1 ? data.bits(1, 2) : data.bits(0, 2).raw_reals({x_scale}))
          .real_near(y_scale, x_scale)
          .real_near(1, x_scale);
    data.reals({deg_to_rad(degrees)}).point(normal);
    entity.links = {inserted};
  }

  // With the records of its shape as text.
  void region(std::string text) {
    for (char& letter : text)
      if (letter > ' ') letter = static_cast<char>(159 - letter);
    tbit_writer& data = add(0x25).data.bits(1, 2).shorts({1});
    for (std::size_t at = 0; at < text.size(); at += 100)
      data.longs({std::ssize(text.substr(at, 100))}).bytes(text.substr(at, 100));
    data.longs({0});
  }
};

}  // namespace kv::dwg_test
