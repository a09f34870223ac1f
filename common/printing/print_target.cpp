#include "common/printing/print_target.hpp"

#include "platform/gui/file_dialog.hpp"

#include <utility>

namespace kv {

std::optional<tprint_target> ask_for_print_target(twindow* parent, const tchosen_printer& printer,
                                                  const tpath& document) {
  tprint_target target;
  if (printer.setup) {
    target = {.width = printer.setup->paper.width / 10.0,
              .height = printer.setup->paper.height / 10.0,
              .colour = printer.setup->colour};
    if (printer.setup->landscape) std::swap(target.width, target.height);
  }
  if (!printer.to_file) {
    target.printer = printer.name;
    return target;
  }
  tfile_question question{.caption = "PDF",
                          .filters = {{"PDF (*.pdf)", {"*.pdf"}}},
                          .folder = document.folder(),
                          .name = document.stem() + ".pdf",
                          .extension = ".pdf",
                          .for_writing = true};
  const std::optional<tpath> file = ask_for_file(parent, question);
  if (!file) return std::nullopt;
  target.file = *file;
  return target;
}

}  // namespace kv
