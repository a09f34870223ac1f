#include "drawing/printing/print_drawing.hpp"

#include "common/dialogs/standard_buttons.hpp"
#include "platform/gui/file_dialog.hpp"

namespace kv {

namespace {
std::optional<tpath> ask_for_pdf(twindow& parent, const tpath& document) {
  tfile_question question{.caption = "PDF",
                          .filters = {{"PDF (*.pdf)", {"*.pdf"}}},
                          .folder = document.folder(),
                          .name = document.stem() + ".pdf",
                          .extension = ".pdf",
                          .for_writing = true};
  return ask_for_file(&parent, question);
}
}  // namespace

void choose_printer(tui& ui, tprinters& printers, tprinting& printing) {
  tprinter_dialog dialog(ui, printers, printing.printer);
  ui.run_dialog("PRINTER", dialog);
}

void print_drawing(tui& ui, twindow& parent, tprinters& printers, tprinting& printing, tscreen_window& window,
                   tgraphics_device& device) {
  auto draw = [&](const tpage& page, tcanvas& sheet, double pixels_per_mm) {
    draw_page(device, page, printing.colours, sheet, pixels_per_mm);
  };
  tprint_dialog dialog(ui, printers, printing.printer, printing.settings, printing.texts, draw);
  if (ui.run_dialog("PRINT", dialog) != button_ok) return;

  const tpage page = page_to_print(printing.settings, printing.texts);
  tprint_target target{.width = page.width / 10.0, .height = page.height / 10.0, .colour = page.colour};
  if (printing.printer.to_file) {
    const auto file = ask_for_pdf(parent, printing.texts.document);
    if (!file) return;
    target.file = *file;
  } else {
    target.printer = printing.printer.name;
  }
  int error = 0;
  {
    tbusy_cursor busy(window);
    error = print_page(device, page, printing.colours, *make_print_job(target));
  }
  ui.errors.show_error(error);
}

}  // namespace kv
