#pragma once
// The dialog in which an operator orders machinings and modifiers into sequences.
#include "shell/sequences/work_list.hpp"
#include "shell/window/main_window.hpp"

namespace kv {

// Besides OK and Cancel: the edits count, and the operator goes on with clicks in the drawing.
inline constexpr int result_pick_to_add = 20, result_pick_to_remove = 21;

int run_sequence_dialog(tmain_window&, tsequence_work_list&);

}  // namespace kv
