#pragma once
// A dialog without fields whose Help button opens its page.
#include "common/dialogs/help.hpp"
#include "common/dialogs/standard_buttons.hpp"
#include "platform/dialogs/dialog.hpp"

namespace kv {

class thelped_dialog : public tdialog_program {
 public:
  explicit thelped_dialog(int help_context) : help_context_(help_context) {}

  bool notice(tdialog& dialog, int id, tnotice what) final {
    if (id == button_help && what == tnotice::clicked) show_help(help_context_);
    else react(dialog, id, what);
    return false;
  }

 protected:
  // To every other notice.
  virtual void react(tdialog&, int /*id*/, tnotice) {}

 private:
  int help_context_;
};

}  // namespace kv
