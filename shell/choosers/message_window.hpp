#pragma once
// One line for the operator, such as why a machine has stopped; it stays until he has read it.
#include "common/dialogs/ui.hpp"

#include <string_view>

namespace kv {

// It leaves the middle of its owner free.
void show_message_window(tui&, twindow& owner, std::string_view text);

}  // namespace kv
