#pragma once
// What of a drawing may be seen: the rest is neither made nor sent.
#include "drawing/display/opengl_lines.hpp"
#include "drawing/view/strokes.hpp"

#include <vector>

namespace kv {

struct tspace_box {
  tbox flat;
  double low = 1e37, high = -1e37;
};
void extend(tspace_box&, const tplace&, double reach = 0);

// Whether anything within `reach` of the box may be seen.
bool may_be_seen(const tspace_box&, double reach, const topengl_view&);

// Neighbouring chords of a turn.
struct tseen_stretch {
  double chords_before = 0;
  std::vector<tplace> corners;
};
// Those of its chords that may be seen. They lie where all of them would, however the view is moved.
std::vector<tseen_stretch> seen_stretches(const tstroke& turn, double pixels_per_unit, const topengl_view&);

}  // namespace kv
