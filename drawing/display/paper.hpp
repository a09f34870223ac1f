#pragma once
// The drawing on a canvas: whole pixels, pens, and nothing far outside.
#include "drawing/display/graphics_device.hpp"

#include <utility>
#include <vector>

namespace kv {

class tgraphics_device::tpaper {
 public:
  tpaper(tcanvas& canvas, const tgraphics_device& view, int pen_factor, bool black)
      : canvas_(canvas), view_(view), pen_factor_(pen_factor), black_(black) {}

  void draw(const telement& element, double z, const telement_look& look, tcolour own_colour);
  void draw_grid(const tgrid_layout& grid, tcolour colour);
  void draw_axis(const tpoint& origin, const tplace& end, std::string_view label, tcolour colour);
  void draw_arrow_head(const tplace& tip, double direction, double length);

 private:
  tcolour ink(tcolour colour) const { return black_ ? 0 : colour; }
  tscreen_point pixel(const tplace& place) const;
  void set_pen(const tpen& pen);
  void draw_stroke(const tstroke& stroke);
  void draw_point(const tplace& place);
  void draw_turn(const tstroke& turn);
  void lines(const std::vector<tscreen_point>& corners);

  tcanvas& canvas_;
  const tgraphics_device& view_;
  int pen_factor_;
  bool black_;
  std::optional<tpen> pen_;
  std::vector<tstroke> strokes_;
};

}  // namespace kv
