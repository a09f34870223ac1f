#include "drawing/printing/print_drawing.hpp"

#include "common/dialogs/standard_buttons.hpp"
#include "common/printing/print_target.hpp"

namespace kv {

void choose_printer(tui& ui, tprinters& printers, tprinting& printing) {
  choose_printer(ui, printers, printing.printer);
}

void print_drawing(tui& ui, twindow& parent, tprinters& printers, tprinting& printing, const tpath& folder,
                   tscreen_window& window, tgraphics_device& device) {
  auto draw = [&](const tpage& page, tcanvas& sheet, double pixels_per_mm) {
    draw_page(device, page, printing.colours, sheet, pixels_per_mm);
  };
  tprint_dialog dialog(ui, printers, printing.printer, printing.settings, printing.texts, draw);
  if (ui.run_dialog("PRINT", dialog) != button_ok) return;

  const tpage page = page_to_print(printing.settings, printing.texts);
  const std::optional<tprint_target> target =
      ask_for_print_target(&parent, printing.printer, folder / printing.texts.document.name());
  if (!target) return;
  int error = 0;
  {
    tbusy_cursor busy(window);
    error = print_page(device, page, printing.colours, *make_print_job(*target));
  }
  ui.errors.show_error(error);
}

}  // namespace kv
