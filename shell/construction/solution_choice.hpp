#pragma once
// The operator chooses among the solutions of a construction: the left button or Enter takes the one that is shown, the
// right button or Escape shows the next.
#include "shell/window/main_window.hpp"

namespace kv {

void ask_for_solution(tmain_window&);
void show_solution_number(tmain_window&);  // in the status bar
// Without an answer; nothing when no choice is open.
void end_solution_choice(tmain_window&);

}  // namespace kv
