#pragma once
// Stands beside the drawing while the operator orders points or circles by hand.
#include "platform/gui/window.hpp"
#include "shell/window/main_window.hpp"

#include <memory>

namespace kv {

// Open as long as it lives. Its button posts the command, which takes the last one back.
class tmanual_order_window : private tdialog_program, private twindow_program {
 public:
  tmanual_order_window(tmain_window&, int take_back_command);

 private:
  bool notice(tdialog&, int id, tnotice) override;

  tmain_window& main_;
  int command_;
  std::unique_ptr<twindow> window_;
};

}  // namespace kv
