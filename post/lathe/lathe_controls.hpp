#pragma once
// What the dialogs of lathes offer besides their own options.
#include "post/engine/machine.hpp"

#include <string_view>

namespace kv {

// The group "Options": the operator's sets of spindle ranges and blocks, see tlathe_settings, and the machine's
// options.
tpost_controls lathe_controls(std::string_view options);
// The same for a machine that writes no ranges, and has only the choice of the set.
tpost_controls lathe_controls_without_ranges(std::string_view options);
// For a program without a number.
inline constexpr std::string_view comment_field_only = "edit 102 @comment width 40\n";
// Its numbers: the set, and whether the ranges count.
inline constexpr int choice_of_set = 110, spindle_ranges = 120;

}  // namespace kv
