#include "cam/lathe/frame/lathe_job.hpp"
#include "drawing/contours/path_elements.hpp"

#include <cmath>

namespace kv {

namespace {

double size_of(double corner) { return sign_tol(corner) != 0 ? std::abs(corner) : 0; }

struct tmacro_contour {
  tmoves elements;

  void line(const tpoint& from, const tpoint& to) {
    require(!same_point(from, to), geo_fault::points_coincide);
    elements.push_back(bridge_element(segment_element(segment_between(from, to))));
  }
  // The arc for a positive value, the chamfer for a negative one.
  void corner(double value, const tpoint& from, const tpoint& to, const tarc& arc) {
    if (sign_tol(value) < 0) line(from, to);
    if (sign_tol(value) > 0) elements.push_back(bridge_element(arc_element(arc)));
  }
};

tmoves shoulder(const tprofile_macro& m) {
  require(!same_point(m.start, m.end), geo_fault::points_coincide);
  const double along = direction_from(m.start, m.end), up = m.exit_radius > m.start.y ? 1 : -1;
  const double normal = normalize_angle(along - up * pi / 2);
  const double c1 = size_of(m.start_corner), c2 = size_of(m.end_corner), c3 = size_of(m.exit_corner);
  const tpoint slope{1, tangent(along)};
  const tpoint from = m.start - c1 * (1 + std::cos(normal)) * slope, to = m.end + c2 * (1 - std::cos(normal)) * slope;
  tmacro_contour contour;
  contour.corner(m.start_corner, {m.start.x, m.start.y - up * c1}, from,
                 {point_at(from, c1, normal + pi), 0, normal, up * c1});
  contour.line(from, to);
  contour.corner(m.end_corner, to, {m.end.x, m.end.y + up * c2},
                 {point_at(to, c2, normal), normalize_angle(normal + pi), -pi, -up * c2});
  const tpoint top{m.end.x, m.exit_radius - up * c3};
  contour.line(end_of(contour.elements), top);
  contour.corner(m.exit_corner, top, {top.x - c3, m.exit_radius}, {{top.x - c3, top.y}, 0, up * pi / 2, up * c3});
  return std::move(contour.elements);
}

tmoves groove(const tgroove_macro& m) {
  const double in = m.bottom_radius > m.top_radius ? 1 : -1, ct = size_of(m.top_corner), cb = size_of(m.bottom_corner);
  const double right = m.position, left = m.position - m.width, top = m.top_radius, bottom = m.bottom_radius;
  const double upper = top + in * ct, lower = bottom - in * cb, inwards = in * pi / 2;
  tmacro_contour contour;
  contour.corner(m.top_corner, {right + ct, top}, {right, upper}, {{right + ct, upper}, -inwards, -pi, -in * ct});
  contour.line({right, upper}, {right, lower});
  contour.corner(m.bottom_corner, {right, lower}, {right - cb, bottom}, {{right - cb, lower}, 0, inwards, in * cb});
  contour.line({right - cb, bottom}, {left + cb, bottom});
  contour.corner(m.bottom_corner, {left + cb, bottom}, {left, lower}, {{left + cb, lower}, inwards, -pi, in * cb});
  contour.line({left, lower}, {left, upper});
  contour.corner(m.top_corner, {left, upper}, {left - ct, top}, {{left - ct, upper}, 0, -inwards, -in * ct});
  return std::move(contour.elements);
}

}  // namespace

tlathe_result lathe_profile_macro(tdocument& drawing, const tprofile_macro& macro) {
  return make_lathe_contour(drawing, [&] { return shoulder(macro); });
}

tlathe_result lathe_grooving_macro(tdocument& drawing, const tgroove_macro& macro) {
  return make_lathe_contour(drawing, [&] { return groove(macro); });
}

}  // namespace kv
