#pragma once
// The printing commands of the main window.
#include "drawing/printing/print_dialog.hpp"
#include "drawing/screen/screen_window.hpp"

namespace kv {

// What the main window keeps from one print to the next.
struct tprinting {
  tchosen_printer printer;
  tprint_settings settings;
  tprinting_object texts;
  tcolour_table colours = default_print_colours();
};

void choose_printer(tui&, tprinters&, tprinting&);
// Asks how, and for a file where one is printed into, beginning in the folder; then prints what the window shows, and
// tells what failed.
void print_drawing(tui&, twindow& parent, tprinters&, tprinting&, const tpath& folder, tscreen_window&,
                   tgraphics_device&);

}  // namespace kv
