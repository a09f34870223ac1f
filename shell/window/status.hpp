#pragma once
// The status bar of the main window; main_window.hpp has what commands show in it.
#include "common/records/plane_figures.hpp"
#include "platform/gui/bars.hpp"
#include "shell/window/main_window.hpp"

namespace kv {

// A state of the main window.
struct tmain_status {
  explicit tmain_status(tmain_window&);
  std::unique_ptr<tstatus_bar> bar;
  tpoint position;  // as it is shown, in millimetres
  int snap_mode = 0;
  std::string command_text, what_next;  // the latter gives way to a prompt
  int prompt = 0;
};

// Where the mouse is, in the view of the moment.
void show_position(tmain_window&);
// The UI text that tells which click is awaited, behind the command text; 0 for none. Every mouse mode shows its own
// before its `enter`, which may show another.
void show_prompt(tmain_window&, int text);
// After a change of the view, the units, the decimals or the language.
void show_status_again(tmain_window&);

}  // namespace kv
