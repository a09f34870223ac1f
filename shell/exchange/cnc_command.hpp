#pragma once
// A CNC program as a drawing: its format is the filter under which the operator chooses the file.
#include "common/translations/ui_texts.hpp"
#include "shell/files/file_dialogs.hpp"

namespace kv {

// One for each format, in their order.
tfile_filters cnc_filters(const tui_texts&);

}  // namespace kv
