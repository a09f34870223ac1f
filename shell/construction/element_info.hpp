#pragma once
// Shows the measures of an element, or a value that was measured.
#include "common/records/telement.hpp"
#include "shell/window/main_window.hpp"

namespace kv {

// Nothing for a kind that has no measures.
void element_info_dialog(tmain_window&, const telement&);

}  // namespace kv
