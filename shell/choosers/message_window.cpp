#include "shell/choosers/message_window.hpp"

#include "common/dialogs/dialog_use.hpp"

namespace kv {

namespace {
constexpr int text_label = 101;
const tdialog_use message_use("MENSAGEM", no_help, {text_label});

class tmessage_window : public tdialog_program {
 public:
  explicit tmessage_window(std::string_view text) : text_(text) {}
  void setup(tdialog& dialog) override { dialog.set_text(text_label, text_); }

 private:
  std::string_view text_;
};
}  // namespace

void show_message_window(tui& ui, std::string_view text) {
  tmessage_window window(text);
  ui.run_dialog(message_use.name, window);
}

}  // namespace kv
