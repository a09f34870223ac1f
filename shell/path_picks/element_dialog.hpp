#pragma once
// The dialog for the data of single elements: the feed of a milling, the passes of a wire-EDM path, feed and
// compensation of a turning, or allowance and withdrawal of a plain path.
#include "shell/path_picks/element_data.hpp"
#include "shell/window/main_window.hpp"

namespace kv {

// Begins at an element, and changes the data in place as the operator goes on. True for OK. On a path without an element
// that can be edited it shows error 306 instead.
bool run_element_dialog(tmain_window&, telement_edit&, int element);

}  // namespace kv
