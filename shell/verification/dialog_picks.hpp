#pragma once
// The "?" buttons of a dialog fetch a point or an open path from the drawing. The dialog ends with result_picking, its
// command keeps what was typed, and is posted again after the pick, or after the right button:
//
//   void drill(tmain_window& main, const tcommand_call& call) {
//     tdrilling& values = main.state<tdrilling>();
//     if (call.parameter != back_from_pick) values = defaults(main);
//     if (drilling_form.run(main.ui(), main.units(), values, point_picking(main, call.id)) == button_ok) ...
#include "common/dialogs/data_dialog.hpp"
#include "shell/window/main_window.hpp"

#include <cstdint>

namespace kv {

inline constexpr std::intptr_t back_from_pick = 1;

// The picked point goes into the edit of the button.
tpicking point_picking(tmain_window&, int repeat_command);
// The id of the picked path is in main.pending_value, 0 without one. Take it out before the dialog opens again.
tpicking path_picking(tmain_window&, int repeat_command);

}  // namespace kv
