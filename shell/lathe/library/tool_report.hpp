#pragma once
#include "cam/lathe/tools/lathe_tool_library.hpp"
#include "common/translations/ui_texts.hpp"

namespace kv {

// All tools, kind by kind, with a line for each material; metric, with angles in degrees.
std::string tool_report(tlathe_tool_library&, const tui_texts&, bool with_tabs);

}  // namespace kv
