#pragma once
// What the files of the main window need of each other, and nobody else.
#include "shell/window/main_window.hpp"

namespace kv {

struct tmenu_facts;

// Around everything that the operator starts: commands, clicks, keys, files from other programs. What the outermost one
// has changed in the drawing when it ends is one step of undo, with all that its dialogs and questions did.
class tactivity {
 public:
  explicit tactivity(tmain_window&);
  ~tactivity();
  tactivity(const tactivity&) = delete;
  tactivity& operator=(const tactivity&) = delete;

 private:
  tmain_window& main_;
};

// After a command, a click or a key: menus and status bar follow, and what has waited for it may run.
void handler_done(tmain_window&);
void resume_waiting_work(tmain_window&);

tmenu_facts menu_facts(tmain_window&);
bool command_allowed(const tmenu_facts&, int id);  // by its rules
bool command_checked(const tmenu_facts&, int id);

}  // namespace kv
