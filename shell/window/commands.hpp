#pragma once
// Commands by their numbers. A subsystem registers its own with a constant in the file that has them:
//
//   const tcommands view_commands{{120, zoom_to_everything}, {9001, 9004, turn_view}};
//
// Where they stand in the menus is told in resources/menus/MAIN, when they are grey by rules (menu_state.hpp).
#include "shell/window/main_window.hpp"

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <type_traits>
#include <utility>

namespace kv {

struct tcommand_call {
  int id = 0;
  std::intptr_t parameter = 0;  // 0 from menu and bar
  bool shift = false, ctrl = false;
};

struct tcommand_row {
  // The handler takes the main window, and the call when it wants it.
  template <class Handler>
  tcommand_row(int first_id, int last_id, Handler handler) : first(first_id), last(last_id) {
    if constexpr (std::is_invocable_v<Handler, tmain_window&, const tcommand_call&>) run = std::move(handler);
    else run = [handler](tmain_window& main, const tcommand_call&) { handler(main); };
  }
  template <class Handler>
  tcommand_row(int id, Handler handler) : tcommand_row(id, id, std::move(handler)) {}

  int first, last;
  std::function<void(tmain_window&, const tcommand_call&)> run;
};

struct tcommands {
  tcommands(std::initializer_list<tcommand_row>);
};

bool command_registered(int id);

// At once, whether it is grey or not; an unknown one does nothing. The menu state is updated afterwards.
void run_command(tmain_window&, const tcommand_call&);
inline void run_command(tmain_window& main, int id) { run_command(main, tcommand_call{id}); }
// The same, after the running handler has returned.
void post_command(tmain_window&, int id, std::intptr_t parameter = 0);

}  // namespace kv
