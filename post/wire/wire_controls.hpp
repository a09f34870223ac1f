#pragma once
// What the dialogs of wire-EDM machines have in common.
#include "post/engine/machine.hpp"

#include <string>
#include <string_view>

namespace kv {

// What the operator types: a comment and the height of the support that the work lies on.
inline constexpr std::string_view wire_fields =
    "edit 102 @comment width 40\nedit 104 @support width 12 unit 200 \"(mm)\"\n";

// Their options, as lines of a dialog description.
tpost_controls wire_controls(std::string_view options);

// The height that was typed. Refuses what is no number from 0 to 1000.
double read_support(const tdialog& dialog);

}  // namespace kv
