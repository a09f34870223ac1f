#pragma once
// The main window for benchmarks, without a display and with settings of its own.
#include "shell/window/main_window.hpp"

#include <memory>

namespace kv {

// Short segments from each whole millimetre on, in rows of 400 from (-200, -125).
// The elements are shared evenly among so many paths; none puts them into the construction.
std::unique_ptr<tmain_window> shown_window(int elements, int paths);
// Returns when all is painted.
void come_to_rest();

}  // namespace kv
