#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/helped_dialog.hpp"
#include "shell/choosers/choosers.hpp"

namespace kv {

namespace {

constexpr int comment_edit = 102;
constexpr std::size_t columns = 60;  // the width of that edit
const tdialog_use comment_use("EDTCOM", 206, {comment_edit});

// A line is broken behind its last blank that fits, a longer word where the line is full.
std::string wrapped(std::string_view text) {
  std::string result;
  while (!text.empty()) {
    const std::size_t end = std::min(text.find("\r\n"), text.size());
    const std::size_t blank = text.rfind(' ', columns);
    const std::size_t taken = end <= columns ? end + 2 : blank == text.npos ? columns : blank + 1;
    result += text.substr(0, taken);
    if (taken < end) result += " \r\n";
    text.remove_prefix(std::min(taken, text.size()));
  }
  return result;
}

class tcomment_dialog : public thelped_dialog {
 public:
  tcomment_dialog(std::string& text, const tcomment_form& form)
      : thelped_dialog(form.help_context), text_(text), form_(form) {}

  void setup(tdialog& dialog) override {
    dialog.set_text_limit(comment_edit, form_.room);
    dialog.set_text(comment_edit, text_);
  }

  bool can_close(tdialog& dialog) override {
    const std::string typed = dialog.text(comment_edit);
    text_ = (form_.wrap ? wrapped(typed) : typed).substr(0, form_.room - 1);
    return true;
  }

 private:
  std::string& text_;
  tcomment_form form_;
};

}  // namespace

bool edit_comment(tui& ui, std::string& text, const tcomment_form& form) {
  tcomment_dialog dialog(text, form);
  return ui.run_dialog(comment_use.name, dialog) == button_ok;
}

}  // namespace kv
