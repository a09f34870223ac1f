#pragma once
// One line for the operator, such as why a machine has stopped; it stays until he has read it.
#include "common/dialogs/ui.hpp"

#include <string_view>

namespace kv {

void show_message_window(tui&, std::string_view text);

}  // namespace kv
