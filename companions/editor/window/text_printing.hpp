#pragma once
// The editor's text on paper.
#include "common/printing/printer_dialog.hpp"
#include "companions/editor/text/edited_text.hpp"
#include "companions/editor/window/editor_settings.hpp"

#include <vector>

namespace kv {

// Pages count from 1.
struct tprint_range {
  int first = 1, last = 1, copies = 1;
  bool collated = true;
};
// The page of each sheet.
std::vector<int> sheets_of(const tprint_range&);

// Asks for printer, pages and copies first. `file` names a PDF file. A message number.
int print_text(tui&, twindow& parent, tchosen_printer&, const tedited_text&, const teditor_settings&,
               std::string_view title, const tpath& file);

}  // namespace kv
