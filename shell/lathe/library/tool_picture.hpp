#pragma once
#include "cam/lathe/tools/lathe_tool.hpp"
#include "platform/gui/canvas.hpp"

namespace kv {

// Its outline with a cross at the programmed point, or the drawing of a special insert. White where there is none.
void draw_tool_picture(tcanvas&, const tlathe_tool_data&);
// Explains the measures of its kind, in its orientation.
void draw_tool_diagram(tcanvas&, const tlathe_tool_data&);

}  // namespace kv
