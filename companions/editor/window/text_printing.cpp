#include "companions/editor/window/text_printing.hpp"

#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/standard_buttons.hpp"
#include "common/faults.hpp"
#include "common/printing/print_target.hpp"
#include "common/printing/text_pages.hpp"
#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "platform/gui/application.hpp"

namespace kv {
namespace {

constexpr int some_pages = 111, first_field = 112, last_field = 113, copies_field = 114, collate = 115;
constexpr int print_help = 30640, most_copies = 999;

const tdialog_use print_use("EDITOR_PRINT", print_help,
                            {100, 101, some_pages, first_field, last_field, copies_field, collate});

class ttext_print_dialog : public tprinter_dialog {
 public:
  ttext_print_dialog(tui& ui, tchosen_printer& printer, int lines, ttext_layout its_layout)
      : tprinter_dialog(ui, system_printers(), printer, print_help), layout(std::move(its_layout)), lines_(lines) {}

  bool notice(tdialog& dialog, int id, tnotice what) override {
    for (const int field : {first_field, last_field}) dialog.enable(field, dialog.checked(some_pages));
    return tprinter_dialog::notice(dialog, id, what);
  }

  bool can_close(tdialog& dialog) override {
    range = {.last = pages_, .collated = dialog.checked(collate)};
    const bool valid = read(copies_field, 1, most_copies, range.copies) &&
                       (!dialog.checked(some_pages) || (read(first_field, 1, pages_, range.first) &&
                                                        read(last_field, range.first, pages_, range.last)));
    return valid && tprinter_dialog::can_close(dialog);
  }

  ttext_layout layout;
  int lines_a_page = 1;
  tprint_range range;

 private:
  void printer_changed() override {
    dialog().enable(button_ok, has_printer());
    if (!has_printer()) return;
    lines_a_page = layout.fit_to(printer_setup(), white_edges());
    pages_ = std::max(1, (lines_ + lines_a_page - 1) / lines_a_page);
    dialog().set_text(first_field, "1");
    dialog().set_text(last_field, int_to_str(pages_));
    if (dialog().text(copies_field).empty()) dialog().set_text(copies_field, "1");
  }

  bool read(int field, int least, int most, int& value) {
    value = text_to_int(dialog().text(field)).value_or(0);
    if (value >= least && value <= most) return true;
    ui().errors.show_error(fault::value_out_of_range);
    dialog().focus(field);
    return false;
  }

  const int lines_;
  int pages_ = 1;
};

}  // namespace

std::vector<int> sheets_of(const tprint_range& range) {
  std::vector<int> sheets;
  const int pages = range.last - range.first + 1;
  for (int i = 0; i < pages * range.copies; ++i)
    sheets.push_back(range.first + (range.collated ? i % pages : i / range.copies));
  return sheets;
}

int print_text(tui& ui, twindow& parent, tchosen_printer& printer, const tedited_text& text,
               const teditor_settings& settings, std::string_view title, const tpath& file) {
  constexpr double point = 25.4 / 72;
  const int lines = text.written_lines();
  ttext_print_dialog dialog(ui, printer, lines,
                            {.font = settings.look.font, .letter_height = settings.points() * point});
  if (ui.run_dialog(print_use.name, dialog) != button_ok) return 0;
  const std::optional<tprint_target> target = ask_for_print_target(&parent, printer, file);
  if (!target) return 0;
  const tbusy_pointer busy;
  std::vector<ttext_page> pages;
  for (const int page : sheets_of(dialog.range)) {
    pages.emplace_back();
    for (int line = (page - 1) * dialog.lines_a_page; line < std::min(page * dialog.lines_a_page, lines); ++line)
      pages.back().push_back(text.line(line));
  }
  return print_text_pages(*make_print_job(*target), title, dialog.layout, pages);
}

}  // namespace kv
