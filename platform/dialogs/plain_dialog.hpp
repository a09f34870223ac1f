#pragma once
// Dialogs without a window: the first state of every control from its description, changed by a program or a script.
#include "platform/dialogs/dialog.hpp"

#include <cstddef>
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace kv {

// Open, after the program's setup.
std::unique_ptr<tdialog> make_plain_dialog(const tdialog_description&, tdialog_program&);

// What paste_into takes in dialogs without a window.
extern std::string plain_clipboard;

// Each dialog that opens takes the next script, which acts as the operator; a dialog that its script leaves open ends
// with 2, and so does one without a script.
class tscripted_runner : public tdialog_runner {
 public:
  void answer(std::function<void(tdialog&)> script) { scripts_.push_back(std::move(script)); }
  int run(twindow* parent, const tdialog_description&, tdialog_program&) override;

  std::size_t scripts_left() const { return scripts_.size(); }
  // The captions of the dialogs that found no script.
  const std::vector<std::string>& unanswered() const { return unanswered_; }

 private:
  std::deque<std::function<void(tdialog&)>> scripts_;
  std::vector<std::string> unanswered_;
};

}  // namespace kv
