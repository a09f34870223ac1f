#pragma once
// What is drawn on in pixels: a bitmap, a drawn control, a printed page.
#include "platform/base/bitmap.hpp"
#include "platform/gui/pixels.hpp"

#include <array>
#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace kv {

enum class tline_pattern : std::uint8_t { none, solid, dash, dot, dash_dot };

struct tpen {
  tline_pattern pattern = tline_pattern::solid;
  int width = 1;
  tcolour colour = 0;
  bool invert = false;  // what lies under the line, whatever the colour; the same line again restores it
  int dot = 0;          // length of a dot, by which dashes and gaps are measured; 0 = the width
  friend bool operator==(const tpen&, const tpen&) = default;
};

struct tfont {
  int height = 12;  // of a line; negative = of the letters
  int weight = 400;
  int width = 0;  // of a letter, 0 = as the font has it
  std::string face = "Arial";
  bool italic = false, underlined = false, struck_out = false;
  friend bool operator==(const tfont&, const tfont&) = default;
};

enum class ttext_anchor { top, baseline };  // what stands at the height given

class tcanvas {
 public:
  virtual ~tcanvas() = default;
  virtual tpixels size() const = 0;

  // The pen is used for lines and rectangles until the next one; at first it is solid and black.
  virtual void set_pen(const tpen&) = 0;
  // One line through all corners; a pattern goes on over them.
  virtual void lines(std::span<const tscreen_point> corners) = 0;
  void line(tscreen_point from, tscreen_point to) { lines(std::array{from, to}); }
  virtual void rectangle(const tscreen_box&) = 0;  // its border only

  virtual void pixel(tscreen_point, tcolour) = 0;
  virtual void fill(const tscreen_box&, tcolour) = 0;
  virtual void bitmap(tscreen_point, const tbitmap&) = 0;
  // Within this and every clip before.
  virtual void clip(const tscreen_box&) = 0;

  virtual void set_font(const tfont&) = 0;
  virtual void text(tscreen_point left, std::string_view text, tcolour, ttext_anchor = ttext_anchor::top) = 0;
  virtual tpixels text_size(std::string_view text) const = 0;
};

// Draws on the bitmap, which must outlive the canvas.
std::unique_ptr<tcanvas> make_canvas(tbitmap&);
// False when the file can't be written.
bool save_png(const tbitmap&, const tpath&);

}  // namespace kv
