#pragma once
// Where a print goes.
#include "common/printing/printer_dialog.hpp"

#include <optional>

namespace kv {

// The chosen printer with its paper. For a PDF file the operator is asked for its name, after that of the document;
// none when he cancels.
std::optional<tprint_target> ask_for_print_target(twindow* parent, const tchosen_printer&, const tpath& document);

}  // namespace kv
