#pragma once
// What the buttons of the fixed cycle's dialog open.
#include "shell/milling/cycles/cycle_plan.hpp"
#include "shell/window/main_window.hpp"

namespace kv {

// Appends a step for each tool of the library that a hole still needs.
void search_cycle_tools(tmain_window&, tcycle_plan&);
// Which holes a step leaves out.
void edit_exceptions(tmain_window&, tcycle_plan&, int step);
void renumber_tools(tmain_window&, tcycle_plan&);

}  // namespace kv
