#pragma once
// The whole tool library as a table, in millimetres and degrees.
#include "cam/tools/mill_tool_library.hpp"
#include "common/translations/ui_texts.hpp"

namespace kv {

// Columns are aligned with blanks; for a spreadsheet a tab stands between them as well.
std::string library_report(tmill_tool_library&, const tui_texts&, bool with_tabs);

}  // namespace kv
