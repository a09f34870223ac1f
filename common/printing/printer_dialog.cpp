#include "common/printing/printer_dialog.hpp"

#include "common/dialogs/data_dialog.hpp"
#include "common/dialogs/dialog_names.hpp"
#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/help.hpp"
#include "common/dialogs/standard_buttons.hpp"

#include <algorithm>
#include <utility>

namespace kv {

namespace {
constexpr int printer_list = 100, setup_button = 101;
const tdialog_use printer_use("PRINTER", 212, {printer_list, setup_button, button_ok, button_cancel, button_help});

// --- what a printer lets the operator set up

constexpr int paper_list = 100, portrait = 110, landscape = 111;

struct tsetup_entries {
  int paper = 0;
  bool landscape = false;
};

tfields setup_fields(tsetup_entries& entries) {
  using namespace field;
  return {{paper_list, entry(entries.paper, 0)}, choice(entries.landscape, {{portrait, false}, {landscape, true}})};
}

const tdialog_use setup_use("PRINTERCFG", 212, {button_ok, button_cancel, button_help}, [] {
  static tsetup_entries none;
  return setup_fields(none);
});

class tsetup_dialog : public tdata_dialog {
 public:
  tsetup_dialog(tui& ui, const std::vector<tpaper>& papers, tsetup_entries& entries, int help_context)
      : tdata_dialog(ui, {}, setup_fields(entries), help_context), papers_(papers) {}

  void setup(tdialog& dialog) override {
    for (const tpaper& paper : papers_) dialog.add_entry(paper_list, paper.name);
    tdata_dialog::setup(dialog);
  }

 private:
  const std::vector<tpaper>& papers_;
};

}  // namespace

tchosen_printer usual_printer(tprinters& printers) { return {.name = printers.usual()}; }

void choose_printer(tui& ui, tprinters& printers, tchosen_printer& choice) {
  tprinter_dialog dialog(ui, printers, choice);
  ui.run_dialog(printer_use.name, dialog);
}

void tprinter_dialog::setup(tdialog& dialog) {
  dialog_ = &dialog;
  dialog.enable(setup_button, false);
  dialog.clear_entries(printer_list);
  for (const std::string& name : printers_.names()) dialog.add_entry(printer_list, name);
  dialog.select(printer_list, dialog.find_entry(printer_list, chosen_.name));
  choose_printer(true);
}

// Another printer comes with its own setup.
void tprinter_dialog::choose_printer(bool keep_setup) {
  const int entry = dialog_->selected(printer_list);
  if (entry < 0) return printer_changed();
  chosen_.name = dialog_->entry_text(printer_list, entry);
  printer_ = printers_.find(chosen_.name);
  if (printer_) {
    if (!keep_setup || !chosen_.setup) chosen_.setup = printer_->setup;
    const tpaper& paper = chosen_.setup->paper;
    if (paper.width <= 0 || paper.height <= 0) printer_.reset();
  }
  chosen_.to_file = printer_ && printer_->to_file;
  dialog_->enable(setup_button, has_printer());
  printer_changed();
}

void tprinter_dialog::set_up_printer() {
  std::vector<tpaper> papers = printer_->papers;
  tprinter_setup& now = printer_setup();
  if (std::ranges::count(papers, now.paper) == 0) papers.push_back(now.paper);
  tsetup_entries entries{static_cast<int>(std::ranges::find(papers, now.paper) - papers.begin()), now.landscape};
  tsetup_dialog dialog(ui_, papers, entries, help_context_);
  if (ui_.run_dialog(setup_use.name, dialog) != button_ok) return;
  now.paper = papers[static_cast<std::size_t>(entries.paper)];
  now.landscape = entries.landscape;
  printer_changed();
}

bool tprinter_dialog::notice(tdialog&, int id, tnotice what) {
  if (id == printer_list && what == tnotice::selection_changed) choose_printer(false);
  if (what != tnotice::clicked) return false;
  if (id == setup_button && has_printer()) set_up_printer();
  if (id == button_help) show_help(help_context_);
  return id == button_help;
}

bool tprinter_dialog::can_close(tdialog&) {
  if (has_printer()) choice_ = chosen_;
  return true;
}

}  // namespace kv
