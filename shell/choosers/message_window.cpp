#include "shell/choosers/message_window.hpp"

#include "common/dialogs/dialog_use.hpp"
#include "platform/gui/placing.hpp"

namespace kv {

namespace {
constexpr int text_label = 101;
const tdialog_use message_use("MENSAGEM", no_help, {text_label});

class tmessage_window : public tdialog_program {
 public:
  tmessage_window(twindow& owner, std::string_view text) : owner_(owner), text_(text) {}
  void setup(tdialog& dialog) override {
    dialog.set_text(text_label, text_);
    if (dialog.window()) place_at_foot(*dialog.window(), owner_);
  }

 private:
  twindow& owner_;
  std::string_view text_;
};
}  // namespace

void show_message_window(tui& ui, twindow& owner, std::string_view text) {
  tmessage_window window(owner, text);
  ui.run_dialog(message_use.name, window);
}

}  // namespace kv
