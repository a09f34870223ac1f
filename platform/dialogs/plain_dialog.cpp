#include "platform/dialogs/plain_dialog.hpp"

#include "platform/dialogs/dialog_view.hpp"

namespace kv {

namespace {

tdialog_view no_view;

std::unique_ptr<tviewed_dialog> opened_dialog(const tdialog_description& description, tdialog_program& program) {
  auto dialog = make_viewed_dialog(description, program, no_view);
  dialog->open();
  return dialog;
}

}  // namespace

std::string plain_clipboard;

std::string tdialog_view::clipboard() const { return plain_clipboard; }

std::unique_ptr<tdialog> make_plain_dialog(const tdialog_description& description, tdialog_program& program) {
  return opened_dialog(description, program);
}

int tscripted_runner::run(twindow*, const tdialog_description& description, tdialog_program& program) {
  const auto dialog = opened_dialog(description, program);
  if (dialog->result()) return *dialog->result();
  if (scripts_.empty()) {
    unanswered_.push_back(dialog->caption());
  } else {
    auto script = std::move(scripts_.front());
    scripts_.pop_front();
    script(*dialog);
  }
  dialog->click(2);
  return dialog->result().value_or(2);
}

}  // namespace kv
