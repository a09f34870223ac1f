#pragma once
// High-speed cutting with G05.1 in the dialog of a mill.
#include "post/engine/machine.hpp"

#include <string_view>

namespace kv {

// The group "Options": these lines of a description, then the check box of G05.1 with the choice of its level.
tpost_controls options_with_high_speed(std::string_view lines, int check_box);
int high_speed_level(const tdialog& dialog);  // 1 to 10

}  // namespace kv
