#pragma once
// The dialog in which an operator chooses a printer and sets it up.
#include "common/dialogs/ui.hpp"
#include "platform/gui/printing.hpp"

#include <optional>
#include <string>

namespace kv {

struct tchosen_printer {
  std::string name;                     // empty = there is none
  std::optional<tprinter_setup> setup;  // none = as the system has it
  bool to_file = false;
};
// What the system prefers.
tchosen_printer usual_printer(tprinters&);

// The choice changes with OK only.
void choose_printer(tui&, tprinters&, tchosen_printer&);

class tprinter_dialog : public tdialog_program {
 public:
  tprinter_dialog(tui& ui, tprinters& printers, tchosen_printer& choice, int help_context = 212)
      : ui_(ui), printers_(printers), choice_(choice), chosen_(choice), help_context_(help_context) {}

  void setup(tdialog&) override;
  bool notice(tdialog&, int id, tnotice) override;
  bool can_close(tdialog&) override;

 protected:
  virtual void printer_changed() {}  // another one, or set up in another way

  // One that doesn't answer or has no paper counts as none.
  bool has_printer() const { return printer_.has_value(); }
  const tprinter& printer() const { return *printer_; }
  tprinter_setup& printer_setup() { return *chosen_.setup; }
  tpaper_edges white_edges() { return printers_.white_edges(chosen_.name, printer_setup()); }

  tdialog& dialog() { return *dialog_; }
  tui& ui() { return ui_; }
  tchosen_printer& chosen() { return chosen_; }

 private:
  void choose_printer(bool keep_setup);
  void set_up_printer();

  tui& ui_;
  tprinters& printers_;
  tchosen_printer& choice_;
  tchosen_printer chosen_;
  std::optional<tprinter> printer_;
  int help_context_;
  tdialog* dialog_ = nullptr;
};

}  // namespace kv
