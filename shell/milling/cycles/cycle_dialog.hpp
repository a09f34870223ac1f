#pragma once
// The dialog in which the steps of a fixed cycle are listed and entered.
#include "shell/milling/cycles/cycle_plan.hpp"
#include "shell/window/main_window.hpp"

namespace kv {

// False after Cancel; the plan may have changed all the same.
bool edit_cycle_plan(tmain_window&, tcycle_plan&);

}  // namespace kv
