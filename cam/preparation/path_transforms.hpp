#pragma once
// What is drawn, as a tilted workpiece or a tilted tool needs it. Arcs that don't stay arcs become chords within the
// tolerance.
#include "drawing/view/view.hpp"

namespace kv {

struct tinclination {
  double angle_a = 0, angle_b = 0;  // in X and in Y
  tpoint focus;                     // stays in its place
  bool wire_inclined = false;       // stretches; else the workpiece is tilted, which shortens
  bool keep_sources = false;
  double chord_tolerance = 0.005;
};
// Of the selected construction elements. 0, 256 for a wire that lies flat, or 8; nothing has changed then.
int make_inclined_machining(tgraphic_view& view, const tinclination& inclination);

struct tform_tool {
  double rake = 0, clearance = 0;  // angles
  double chord_tolerance = 0.005;
};
// For every selected path a new one: the shape of the form tool that turns it, from its point nearest to the axis. Ends
// with 347 at a path that reaches the axis, or with 8.
int make_lathe_tool_shape(tgraphic_view& view, const tform_tool& tool);

}  // namespace kv
