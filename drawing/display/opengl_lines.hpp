#pragma once
// Coloured lines on their way to OpenGL, gathered so that it is called seldom. Coordinates are the drawing's.
#include "common/geometry/matrices.hpp"
#include "drawing/display/colours.hpp"

#include <cstdint>
#include <span>
#include <vector>

namespace kv {

struct tvertex {
  tvec3 place;
  tcolour colour = 0;
};

struct topengl_look {
  tline_pattern pattern = tline_pattern::solid;
  std::int8_t width = 1;
  bool invert = false;
  friend bool operator==(const topengl_look&, const topengl_look&) = default;
};

class topengl_lines {
 public:
  // How many pixels a line of width 1 has.
  void set_display_scale(float scale) { scale_ = scale; }

  // Each two vertices are a line.
  void add(const topengl_look&, std::span<const tvertex> pairs);
  // One line through all vertices; a pattern goes on over the corners.
  void add_strip(const topengl_look&, std::span<const tvertex> strip);
  void flush();

 private:
  void send(const topengl_look&, std::span<const tvertex>, unsigned mode) const;

  std::vector<tvertex> waiting_;
  topengl_look look_;
  float scale_ = 1;
};

}  // namespace kv
