#pragma once
// An element as something to draw: lines, turns and marks, the same for the screen and for paper.
#include "common/records/telement.hpp"

#include <array>
#include <vector>

namespace kv {

struct tplace {
  tpoint point;
  double z = 0;
};

struct tstroke {
  enum class tkind {
    line,   // from start to end
    turn,   // round the start, an arc, circle or helix
    point,  // a mark of constant size on the screen, at the start
    arrow,  // such an arrow head with its tip at the start, in the direction `angle`
    ring    // such a circle, its radius in screen millimetres
  };
  tkind kind = tkind::line;
  tplace start, end;
  double radius = 0, angle = 0, sweep = 0;  // a turn begins at the angle; its end's z is that of its last point
  bool second_diameter = false;             // on paper it is dotted, in the element's own colour
};

// Replaces the list's content. In the 3D view holes have a top and a bottom. A kind that is not drawn has no strokes.
void element_strokes(const telement& element, double z, bool view_3d, std::vector<tstroke>& strokes);

// How many chords show a turn as round at a scale: a whole number, which may be far beyond what can be drawn.
double chord_count(const tstroke& turn, double pixels_per_unit);
tplace point_of_turn(const tstroke& turn, double part);
// A mark of constant size as a turn at the zoom.
tstroke turn_of_ring(const tstroke& ring, double zoom);

inline constexpr double arrow_size = 4, big_arrow_size = 8;  // screen millimetres
// Barb, tip, barb.
std::array<tplace, 3> arrow_head(const tplace& tip, double direction, double length);

}  // namespace kv
