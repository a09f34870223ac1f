#pragma once
// The programs beside the main one.
#include "platform/files/path.hpp"
#include "shell/window/main_window.hpp"

#include <optional>
#include <string_view>

namespace kv {

inline constexpr std::string_view editor_program = "kelvo_editor";

// Starts a program of the program folder, such as "pos/post_mill_24", and goes on. Its process; none when it could not
// be started, which the operator has been told.
std::optional<int> launch_program(tmain_window&, std::string_view name, const std::optional<tpath>& argument = {});
// Shows a report or a listing in an editor of its own. The text stays on the clipboard, too.
void send_text_to_editor(tmain_window&, std::string_view text);

}  // namespace kv
