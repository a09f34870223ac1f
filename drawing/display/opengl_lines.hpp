#pragma once
// Coloured lines on their way to OpenGL. They go there in pixels: at any zoom they are exactly where they belong, and
// every one covers what its width says.
#include "common/geometry/matrices.hpp"
#include "drawing/display/colours.hpp"
#include "drawing/view/strokes.hpp"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace kv {

// A place in the drawing with the colour of the line that begins or ends there.
struct tvertex {
  tplace place;
  tcolour colour = 0;
};

struct topengl_look {
  tline_pattern pattern = tline_pattern::solid;
  std::int8_t width = 1;
  bool invert = false;
  friend bool operator==(const topengl_look&, const topengl_look&) = default;
};

// Where the operator looks.
struct topengl_view {
  tmat3 matrix = mat3_identity();  // that of the 3D view
  double xmin = 0, ymin = 0;       // the window's lower left corner
  double pixels_per_unit_x = 1, pixels_per_unit_y = 1;
  double zoom = 1;
  tpixels size;
  float display_scale = 1;  // pixels of a line of width 1
};

// Pixels to the right of a place and below it, for marks that look the same in every view.
struct tmark_line {
  float x1 = 0, y1 = 0, x2 = 0, y2 = 0;
};

class topengl_lines {
 public:
  void set_view(const topengl_view& view) { view_ = view; }
  const topengl_view& view() const { return view_; }

  // Each two vertices are a line.
  void add(const topengl_look&, std::span<const tvertex> pairs);
  // One line through all vertices; a pattern goes on over the corners.
  void add_strip(const topengl_look&, std::span<const tvertex> strip);
  // `way`: the pixels before it, for the pattern.
  void add_strip(const topengl_look&, std::span<const tplace> strip, tcolour, double way = 0);
  void add_mark(const topengl_look&, const tplace&, std::span<const tmark_line>, tcolour);
  void add_dot(const tplace&, tcolour);  // whole pixels
  // What was added appears at the latest now.
  void flush();

 private:
  struct tpixel {
    double x = 0, y = 0;  // from the lower left corner
    double z = 0;
  };
  struct tend {
    float x, y, z;
    tcolour colour;
  };
  // What all lines of a call have in common.
  struct tstate {
    bool invert = false;
    double width = 1;  // pixels
    friend bool operator==(const tstate&, const tstate&) = default;
  };
  tpixel pixel_of(const tplace& place) const;
  bool clip(tpixel& from, tpixel& to) const;
  void add_pattern(const topengl_look&, const tpixel& from, const tpixel& to, tcolour, double& way);
  void begin_line(const tstate&, tcolour);
  void add_line(const topengl_look&, tpixel from, tpixel to, tcolour);

  topengl_view view_;
  std::vector<tend> ends_;     // two a line
  std::vector<tend> corners_;  // of lines that are sent as rectangles
  tstate state_;
};

}  // namespace kv
