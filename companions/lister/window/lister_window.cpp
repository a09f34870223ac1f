#include "companions/lister/window/lister_window.hpp"

#include "common/dialogs/standard_buttons.hpp"
#include "common/printing/print_target.hpp"
#include "common/sequences/sequence_files.hpp"
#include "common/settings/registry.hpp"
#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "companions/lister/window/listing.hpp"
#include "companions/shared/progress_window.hpp"
#include "platform/base/words.hpp"

#include <algorithm>
#include <cerrno>

namespace kv {
namespace {

using enum tlister_window::tcontrols;

constexpr int usual_lines = 60, text_printed = 138;

const tdialog_use lister_use("KELVO_LISTER", 1007, {100, 101, printer_list, lines_field, program_check, report_check});

tregistry_key lister_settings(bool writable) {
  return open_registry_key(tsettings_root::user, settings_base, "Listador", writable);
}

int typed_lines(const std::string& text) {
  constexpr std::size_t most_digits = 3;
  const int lines = text_to_int(trimmed(text).substr(0, most_digits)).value_or(-1);
  return lines < 0 ? usual_lines : lines;
}

}  // namespace

tlister_window::tlister_window(tui& ui, const std::vector<std::string>& arguments, tprinters& printers)
    : tsequence_window(ui, {lister_use, "kelvo_lister", "command_313", button_ok}, arguments), printers_(printers) {}

void tlister_window::fill() {
  const tregistry_key settings = lister_settings(false);
  for (const std::string& name : printers_.names()) dialog().add_entry(printer_list, name);
  const int printer = settings.read_int("porta", 0);
  dialog().select(printer_list, printer < dialog().count(printer_list) ? printer : 0);
  dialog().set_text(lines_field, pad_between("", int_to_str(settings.read_int("linhas", usual_lines)), 5));
  dialog().check(program_check, settings.read_bool("prg", true));
  dialog().check(report_check, settings.read_bool("rel", false));
}

void tlister_window::save_settings(int lines) const {
  tregistry_key settings = lister_settings(true);
  settings.write_int("porta", dialog().selected(printer_list));
  settings.write_int("linhas", lines);
  settings.write_bool("prg", dialog().checked(program_check));
  settings.write_bool("rel", dialog().checked(report_check));
}

void tlister_window::react(int id, tnotice what) {
  if (what != tnotice::clicked || id != button_ok || printing_) return;
  printing_ = true;
  start_printing();
  printing_ = false;
}

void tlister_window::start_printing() {
  const int lines = typed_lines(dialog().text(lines_field));
  save_settings(lines);
  const std::string name = dialog().text(printer_list);
  const std::optional<tprinter> printer = printers_.find(name);
  if (!printer || printer->setup.paper.height <= 0) return show_system_error(ENODEV);
  const tchosen_sequence sequence = *chosen();
  std::vector<tpath> files;
  if (dialog().checked(program_check)) files.push_back(cnc_file_name(sequence.document, sequence.number));
  if (dialog().checked(report_check)) files.push_back(rel_file_name(sequence.document, sequence.number));
  for (const tpath& file : files)
    ui_.errors.show_error(print(file, sequence, {name, printer->setup, printer->to_file}, lines));
}

int tlister_window::print(const tpath& file, const tchosen_sequence& sequence, const tchosen_printer& printer,
                          int lines) {
  ttext_layout layout{.font = {.face = "DejaVu Sans Mono"}, .letter_height = 4};
  const tpaper_edges edges = printers_.white_edges(printer.name, *printer.setup);
  layout.left = text_edge(edges.left);
  const int fitting = layout.fit_to(*printer.setup, edges);
  tlisting listing(ui_.texts, sequence, lines == 0 ? fitting : std::min(lines, fitting));
  const int unread = listing.read(file);
  if (listing.pages().empty()) return unread;
  // The PDF files of program and report keep their extensions in their names.
  const auto target = ask_for_print_target(&window(), printer, tpath(file.native() + ".pdf"));
  if (!target) return 0;
  tprogress_window progress(ui_, window(), file, text_printed);
  const int failed = print_text_pages(*make_print_job(*target), sequence.document.text(), layout, listing.pages(),
                                      [&](int printed) { progress.count(printed); });
  return failed != 0 ? failed : unread;
}

}  // namespace kv
