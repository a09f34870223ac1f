#pragma once
// Dialogs in which an operator enters values. They show the fields of a table (fields.hpp), check them and bring the
// entered values back. Besides OK, Cancel and Help, button 20 ends them with 20, once all fields are valid.
#include "common/dialogs/fields.hpp"
#include "common/dialogs/ui.hpp"

#include <utility>
#include <vector>

namespace kv {

inline constexpr int button_mouse = 20;

// Dialogs with rules of their own derive from it and call its setup and notice after, or before, their own.
class tdata_dialog : public tdialog_program {
 public:
  tdata_dialog(tui& ui, tdisplay_units units, tfields fields, int help_context = 0)
      : ui_(ui),
        units_(std::move(units)),
        fields_(std::move(fields)),
        changed_(fields_.size()),
        help_context_(help_context) {}

  void setup(tdialog&) override;
  bool notice(tdialog&, int id, tnotice) override;
  bool can_close(tdialog&) final { return can_leave() && can_confirm(); }

  // Whether the fields are valid; else the operator has been told why and stands in the first wrong one. OK asks it,
  // and so does every other way out that takes the values along.
  virtual bool can_leave();

 protected:
  // What OK alone checks afterwards.
  virtual bool can_confirm() { return true; }

  // These name a field by its control. Hidden and disabled fields keep their variables as they are.
  void show_dialog_field(int control);  // counts as a change by the operator
  bool read_dialog_field(int control);  // shows the error of a wrong one
  int validate_dialog_fields();         // the first wrong one, 0 = none
  // Shows an error, or none for 0, and sends the operator to a control; false, for can_confirm.
  bool refuse(int error, int control);

  // --- A dialog for several objects shows one of them. Only what the operator has changed since then goes to the
  // others; typing is a change, also of what stood there.

  bool is_changed(int control) const;
  // After another object was shown.
  void forget_changes();
  // `others` are the same fields of another object. One change takes along what it is grouped with.
  void give_changes(const tfields& others, const std::vector<std::vector<int>>& groups = {}) const;

  tdialog& dialog() { return *dialog_; }
  tui& ui() { return ui_; }
  const tdisplay_units& units() const { return units_; }

 private:
  bool read(const tfield&);
  void note_change(int control);
  void follow_choices();

  tui& ui_;
  const tdisplay_units units_;
  tfields fields_;
  std::vector<bool> changed_;  // of each field
  int help_context_;
  tdialog* dialog_ = nullptr;
};

// Where the "?" buttons of a dialog lead: its window fetches the value from the drawing, leaves it as text on the
// clipboard, and opens the dialog again.
struct tpicking {
  tcommand_target& window;
  int command;        // 220 a point, 221 an open path; its parameter is the edit, 101 for button 501
  int& paste_target;  // the edit that the clipboard goes to when the dialog opens; 0 = none
};

// Buttons from 500 on hand their command to the window and end the dialog with 500, once all fields are valid.
class tcommand_dialog : public tdata_dialog {
 public:
  tcommand_dialog(tui& ui, tdisplay_units units, tfields fields, int help_context, const tpicking& picking)
      : tdata_dialog(ui, std::move(units), std::move(fields), help_context), picking_(picking) {}

  void setup(tdialog&) override;
  bool notice(tdialog&, int id, tnotice) override;

 private:
  tpicking picking_;
};
inline constexpr int result_picking = 500;

}  // namespace kv
