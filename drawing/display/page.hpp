#pragma once
// The drawing on a page with its margins, header and footer, and in a bitmap.
#include "drawing/display/graphics_device.hpp"
#include "platform/gui/printing.hpp"

#include <string>

namespace kv {

// Lengths are tenths of a millimetre.
struct tpage {
  int width = 2100, height = 2970;
  int left = 100, right = 100, top = 100, bottom = 100;  // margins
  bool colour = false;
  bool fit = true;  // what the window shows fills the page; else it keeps its scale
  bool show_margins = true;
  std::string header, footer;  // as they are printed
};

// On a canvas that is the whole sheet, of whatever resolution: a preview shows what will be printed.
void draw_page(tgraphics_device& device, const tpage& page, const tcolour_table& colours, tcanvas& canvas,
               double pixels_per_mm);
// 0, or the message number of what the printer answered: 205 and less.
int print_page(tgraphics_device& device, const tpage& page, const tcolour_table& colours, tprint_job& job);

enum class tpicture_view {
  everything,  // the whole drawing, without grid and 3D view
  window       // what the window shows
};

struct tpicture_options {
  tcolour_table colours{};
  bool in_colour = true;    // else everything is black
  bool background = false;  // of the screen, when in colour; else white
  tpicture_view view = tpicture_view::window;
};
// Fills the canvas with the drawing, without its origins.
void draw_picture(tgraphics_device& device, const tpicture_options& options, tcanvas& canvas);

}  // namespace kv
