#pragma once
// What happens to the main window, for the subsystems that must know:
//
//   const thook reads_block(tevent::load_settings, [](tmain_window& main) { ... });
//
// Hooks of one event run in no promised order.
#include "shell/window/main_window.hpp"

namespace kv {

enum class tevent {
  load_settings,  // once; drawing, screen and ui are there
  save_settings,  // at the end, and whenever a command announces it
  started,        // all settings are loaded and the first view is set; no drawing has been opened yet
  language_changed,
  interrupted,       // see interrupt_commands()
  drawing_replaced,  // by a new or an opened one
  before_save,       // what doesn't belong into a file leaves the drawing ...
  after_save,        // ... and comes back, also after a failure
  autosave,          // is due, also under a dialog; see when_operator_is_free()
  scale_changed,
  painted,  // a new picture of the drawing stands on the screen
  closing   // the window has closed; the settings are saved next
};

struct thook {
  thook(tevent, void (*handler)(tmain_window&));
};
void announce(tmain_window&, tevent);

// Asked when the operator closes the window over a modified drawing; false keeps it open.
struct tclose_question {
  explicit tclose_question(bool (*may_close)(tmain_window&));
};
bool agrees_to_close(tmain_window&);

}  // namespace kv
