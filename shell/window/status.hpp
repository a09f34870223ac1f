#pragma once
// The status bar of the main window; main_window.hpp has what commands show in it.
#include "common/geometry/types.hpp"
#include "platform/gui/bars.hpp"
#include "shell/window/main_window.hpp"

namespace kv {

// A state of the main window.
struct tmain_status {
  explicit tmain_status(tmain_window&);
  std::unique_ptr<tstatus_bar> bar;
  tpoint position;  // millimetres
  int snap_mode = 0;
};

void show_position(tmain_window&, const tpoint& position);
// After a change of units, decimals or language.
void show_status_again(tmain_window&);

}  // namespace kv
