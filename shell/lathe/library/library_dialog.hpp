#pragma once
// The library of turning tools as the operator sees it.
#include "cam/lathe/tools/lathe_tool_library.hpp"
#include "shell/window/main_window.hpp"

#include <optional>

namespace kv {

// A tool of one of these kinds; the chosen material becomes the default. The library may change even when he cancels.
std::optional<tlathe_tool_data> choose_lathe_tool(tmain_window&, const tlathe_tool_kinds&);

}  // namespace kv
