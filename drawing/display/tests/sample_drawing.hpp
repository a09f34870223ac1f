#pragma once
// A drawing with every kind of element that is drawn.
#include "drawing/tests/elements.hpp"
#include "drawing/view/view.hpp"

namespace kv {

inline telement in_colour(telement element, tcolors colour, std::uint8_t style = 1) {
  element.set_colour(colour);
  element.set_line_style(style);
  return element;
}
// A hole from the height `top` to `bottom`; cfx_roscar is tapped, with its core.
inline telement hole(const tpoint& centre, double radius, tciclo_fixo kind, float top, float bottom, float core = 0) {
  telement element = circle(centre, radius);
  element.put<std::uint8_t>(39, kind);
  element.put<float>(40, top);
  element.put<float>(44, bottom);
  element.put<float>(52, core);
  element.put<float>(56, 1);
  return element;
}

// A plate of 100 x 60 with its heights, one row of elements for each line style, and marks.
inline void draw_sample(tgraphic_view& view) {
  auto add = [](tdrawing_object& object, const telement& element, tcolors colour, std::uint8_t style = 1) {
    object.append_element(in_colour(element, colour, style));
  };
  tdrawing_object& construction = view.construction();
  for (std::uint8_t style = 0; style <= 5; ++style) {
    const double y = 5 + 4 * style;
    add(construction, line({5, y}, {30, y}), constr_c, style);
    add(construction, arc({40, y}, 8, 0.2, 2.5), constr_c, style);
  }
  add(construction, point(50, 30), constr_c);
  add(construction, circle({70, 15}, 10), constr_c);
  telement selected = line({5, 30}, {45, 35});
  select_element(selected);
  add(construction, selected, constr_c);

  tdrawing_object& outline = *view.create_object("Chapa", tt_traj);
  const double r = 5;
  add(outline, line({r, 0}, {100 - r, 0}), trajet_c);
  add(outline, arc({100 - r, r}, r, -pi / 2, 0), trajet_c);
  add(outline, line({100, r}, {100, 60 - r}), trajet_c);
  add(outline, arc({100 - r, 60 - r}, r, 0, pi / 2), trajet_c);
  add(outline, line({100 - r, 60}, {r, 60}), trajet_c);
  add(outline, arc({r, 60 - r}, r, pi / 2, pi), trajet_c);
  add(outline, line({0, 60 - r}, {0, r}), trajet_c);
  add(outline, arc({r, r}, r, -pi, -pi / 2), trajet_c);

  tdrawing_object& heights = *view.create_object("Alturas", tt_usin);
  add(heights, with(line({5, 55}, {35, 55}), sg3d, {{53, 10.F}}), usinag_c);
  add(heights, with(arc({20, 45}, -8, pi, 0), ac3d, {{53, 10.F}}), usinag_c);
  add(heights, with(line({35, 55}, {45, 45}), seg3, {{49, 10.F}, {53, 0.F}}), usiaux_c);
  telement helix = with(arc({60, 45}, 7, 0, pi / 2), espi, {{49, 2.F}, {53, 0.F}});
  helix.put<std::uint16_t>(57, 3);
  add(heights, helix, cfxusi_c);
  add(heights, wire({5, 55, 0}, {5, 55, 10}), deco_c);
  telement arrow = point(50, 57);
  arrow.set_kind(trseta);
  arrow.put<double>(64, 0.5);
  add(heights, arrow, ferr_c);
  telement ring = point(90, 5);
  ring.set_kind(trcim);
  ring.put<double>(56, 3);
  add(heights, ring, texto_c);

  constexpr auto grey = static_cast<tcolors>(cor01_c + 13);
  tdrawing_object& holes = *view.create_object("Furos", tt_cfxu);
  add(holes, hole({85, 50}, 5, cfx_furar, 0, -10), grey);
  add(holes, hole({85, 35}, 5, cfx_roscar, 0, -10, 8), grey);
  telement countersunk = hole({70, 30}, 3, cfx_furar, 0, -10);
  countersunk.put<float>(81, 10);
  add(holes, countersunk, grey);
  view.view.user_origin = {70, 15};
  view.view.show_user_origin = true;
}

}  // namespace kv
