#include "shell/choosers/manual_order_window.hpp"

#include "common/dialogs/dialog_use.hpp"
#include "common/dialogs/ui.hpp"
#include "shell/window/commands.hpp"

namespace kv {

namespace {
constexpr int back_button = 101;
const tdialog_use order_use("VOLTAORDEM", no_help, {back_button});
}  // namespace

tmanual_order_window::tmanual_order_window(tmain_window& main, int take_back_command)
    : main_(main), command_(take_back_command) {
  const tdialog_description description = main.ui().describe(order_use.name);
  window_ = make_dialog_window({.caption = description.caption, .parent = &main.window(), .resizable = false},
                               description, *this, *this);
  window_->show();
}

bool tmanual_order_window::notice(tdialog&, int id, tnotice what) {
  if (id == back_button && what == tnotice::clicked) post_command(main_, command_);
  return false;
}

}  // namespace kv
