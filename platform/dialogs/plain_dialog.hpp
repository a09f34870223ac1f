#pragma once
// Dialogs without a window: the first state of every control from its description, changed by a program or a script.
#include "platform/dialogs/dialog.hpp"

#include <deque>
#include <functional>
#include <memory>

namespace kv {

std::unique_ptr<tdialog> make_plain_dialog(const tdialog_description&, tdialog_program&);

// Each dialog that opens takes the next script, which acts as the operator; a dialog that its script leaves open ends
// with 2.
class tscripted_runner : public tdialog_runner {
 public:
  void answer(std::function<void(tdialog&)> script) { scripts_.push_back(std::move(script)); }
  int run(twindow* parent, const tdialog_description&, tdialog_program&) override;

 private:
  std::deque<std::function<void(tdialog&)>> scripts_;
};

}  // namespace kv
