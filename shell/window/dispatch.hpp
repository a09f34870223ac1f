#pragma once
// What the files of the main window need of each other, and nobody else.
#include "shell/window/main_window.hpp"

namespace kv {

struct tmenu_facts;

// After a command, a click or a key: menus and status bar follow, and what has waited for it may run.
void handler_done(tmain_window&);
void resume_waiting_work(tmain_window&);

tmenu_facts menu_facts(tmain_window&);
bool command_allowed(const tmenu_facts&, int id);  // by its rules
bool command_checked(const tmenu_facts&, int id);

}  // namespace kv
