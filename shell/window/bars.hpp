#pragma once
// The menus and the button bar of the main window.
#include "platform/gui/bars.hpp"
#include "shell/window/main_window.hpp"

#include <string>
#include <vector>

namespace kv {

inline constexpr int first_recent_file = 501;
// At the end of the File menu, as the commands from first_recent_file on; they stay when the language changes.
void show_recent_files(tmain_window&, std::vector<std::string> paths);

// A state of the main window. What is grey and what is checked is told by update_menu_state().
class tmain_bars {
 public:
  explicit tmain_bars(tmain_window&);
  // In the window's language.
  void rebuild_menus();
  void rebuild_buttons();

  std::unique_ptr<tmenu_bar> menus;
  std::unique_ptr<tbutton_bar> buttons;
  std::vector<int> menu_commands;
  struct tgroup {
    std::vector<int> own, shared;  // the commands of its buttons; the shared ones stand in other groups, too
  };
  std::vector<tgroup> groups;
  std::vector<std::string> recent_files;

 private:
  tmain_window& main_;
};

}  // namespace kv
