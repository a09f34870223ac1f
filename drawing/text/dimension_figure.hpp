#pragma once
// The parts that dimensions are drawn with.
#include "drawing/text/dimension.hpp"

#include <string>
#include <vector>

namespace kv {

struct tdimension_style {
  const ttext_font& font;
  const tdim_settings& settings;
  const tunits& units;
};

struct tdimension_figure {
  std::vector<telement> lines;
  std::string text;
  ttext_place place;  // of the text

  // Not between points that coincide.
  void add_segment(const tpoint& start, const tpoint& end);
  // Counter-clockwise. Nothing for a sweep that is not above 0, where the arc would run the long way round.
  void add_arc(const tpoint& centre, double radius, double start_angle, double sweep);
  // A closed triangle.
  void add_arrowhead(const tpoint& tip, const tpoint& base, double direction, const tdim_settings& settings);
};

// Of lengths, diameters and radii.
tdimension_figure length_dimension(const tmeasured& measured, const tpoint& cursor, const tdimension_style& style);
tdimension_figure angle_dimension(const tmeasured& measured, const tpoint& cursor, const tdimension_style& style);

}  // namespace kv
