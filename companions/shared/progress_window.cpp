#include "companions/shared/progress_window.hpp"

#include "common/dialogs/dialog_use.hpp"
#include "common/text/format.hpp"
#include "platform/gui/application.hpp"

namespace kv {
namespace {

using namespace std::chrono_literals;

constexpr int count_label = 100;
const tdialog_use progress_use("FEED_BACK_LINE", no_help, {count_label});

}  // namespace

tprogress_window::tprogress_window(tui& ui, twindow& parent, const tpath& file, int text)
    : before_(ui_text(ui.texts, text)),
      after_(ui_text(ui.texts, text + 1)),
      window_(make_dialog_window({.caption = file.text(), .parent = &parent}, ui.describe(progress_use.name),
                                 dialog_program_, window_program_)) {
  window_->show();
  count(0);
}

void tprogress_window::count(std::int64_t count) {
  const auto now = std::chrono::steady_clock::now();
  if (now < due_) return;
  due_ = now + 100ms;
  window_->dialog()->set_text(count_label, before_ + " " + int_to_str(count) + " " + after_);
  wait_until([] { return false; }, 1ms);
}

}  // namespace kv
