#pragma once
// What the main window keeps for printing.
#include "drawing/printing/print_drawing.hpp"
#include "shell/window/main_window.hpp"

namespace kv {

// Its page texts name the drawing as it is called now.
tprinting& printing_of(tmain_window&);

}  // namespace kv
