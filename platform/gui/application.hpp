#pragma once
// The program's event loop.
#include "platform/dialogs/dialog.hpp"

#include <chrono>
#include <functional>
#include <memory>
#include <string_view>

namespace kv {

class tapplication {
 public:
  // Made once, first of all in main().
  tapplication(int& argc, char** argv);
  ~tapplication();
  tapplication(const tapplication&) = delete;
  tapplication& operator=(const tapplication&) = delete;

  int run();  // until quit() or the last window is closed
  void quit(int code = 0);

  // What the toolkit says by itself, in menus of fields and in file dialogs: "po", "en", "es" or "fr".
  void set_language(std::string_view code);

  // Dialogs with windows; while a script waits, the next dialog that opens is answered by it.
  tdialog_runner& dialogs();
  void answer_next_dialog(std::function<void(tdialog&)> script);

 private:
  struct tstate;
  std::unique_ptr<tstate> state_;
};

// Handled in order, after the running handler has returned.
void post(std::function<void()> work);

// Runs while dialogs are open, too; stops with the object.
class ttimer {
 public:
  ttimer(std::chrono::milliseconds period, std::function<void()> work);
  ~ttimer();
  ttimer(ttimer&&) noexcept;
  ttimer& operator=(ttimer&&) noexcept;

 private:
  struct tstate;
  std::unique_ptr<tstate> state_;
};

// While it lives, the mouse pointer says over every window of the program that it is busy.
class tbusy_pointer {
 public:
  tbusy_pointer();
  ~tbusy_pointer();
  tbusy_pointer(const tbusy_pointer&) = delete;
  tbusy_pointer& operator=(const tbusy_pointer&) = delete;
};

// Handles events until the condition holds or the time is over; false = over. What waits by then is still handled,
// since a busy machine may have let the time pass without giving the program any.
bool wait_until(const std::function<bool()>& condition, std::chrono::milliseconds limit);

// Whether a modal dialog waits for the operator.
bool modal_dialog_open();

// Whether a turn of the wheel or a drag with Ctrl waits to be handled. Nothing is handled, the order is kept.
bool input_pending();

}  // namespace kv
