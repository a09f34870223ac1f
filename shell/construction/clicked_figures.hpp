#pragma once
// Points, segments, arcs, circles, rectangles and triangles by clicks.
#include "common/records/enumerations.hpp"
#include "shell/window/modes.hpp"

namespace kv {

// Enters the mode whose clicks answer the engine with a figure of that kind.
void ask_by_mouse(tmain_window&, tipo_elem_traj kind);
// Of a figure's mode; to_nulo for any other.
ttipo_operacao first_stage_of(ttipo_operacao stage);

}  // namespace kv
