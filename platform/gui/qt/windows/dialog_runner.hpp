#pragma once
// Dialogs in windows of their own.
#include "platform/dialogs/dialog.hpp"

#include <deque>
#include <functional>

namespace kv {

class tqt_dialog_runner : public tdialog_runner {
 public:
  void answer(std::function<void(tdialog&)> script) { scripts_.push_back(std::move(script)); }
  int run(twindow* parent, const tdialog_description&, tdialog_program&) override;

 private:
  std::deque<std::function<void(tdialog&)>> scripts_;
};

}  // namespace kv
