#include "shell/window/bars.hpp"

#include "common/dialogs/menu_reader.hpp"
#include "common/dialogs/ui.hpp"
#include "common/text/format.hpp"
#include "shell/window/commands.hpp"
#include "shell/window/menu_state.hpp"

#include <algorithm>

namespace kv {

namespace {

// The commands of a group and their hints follow each other. All texts are UI texts.
struct tgroup_row {
  int caption, first_command, first_hint, count;
  bool machines = false;  // the buttons of the program follow
  std::vector<int> lines_before;
};
const tgroup_row group_rows[] = {
    {1, 2001, 301, 32, false, {2005, 2009, 2013, 2020, 2025, 2029}},
    {2, 7001, 341, 9},
    {3, 3001, 639, 11, true},
    {4, 4001, 371, 14, true},
    {5, 5001, 430, 15, true},
    {7, 9001, 726, 4},
};
constexpr int program_buttons[] = {301, 304, 306, 310, 311, 312, 313, 251};
constexpr int first_program_hint = 740;

tcommand_taker taker_for(tmain_window& main) {
  return [&main](int id, bool shift, bool ctrl) { run_command(main, {.id = id, .shift = shift, .ctrl = ctrl}); };
}

void collect_commands(const tmenus& items, std::vector<int>& commands) {
  for (const tmenu_item& item : items) {
    if (item.command != 0) commands.push_back(item.command);
    collect_commands(item.items, commands);
  }
}

tmenu_item recent_item(int index, const std::string& path) {
  tmenu_item item{.command = first_recent_file + index, .text = "&" + int_to_str(index + 1) + " - "};
  for (char letter : path) item.text.append(letter == '&' ? 2 : 1, letter);
  return item;
}

}  // namespace

tmain_bars::tmain_bars(tmain_window& main)
    : menus(make_menu_bar(main.window(), taker_for(main))),
      buttons(make_button_bar(main.window(), taker_for(main))),
      main_(main) {}

void tmain_bars::rebuild_menus() {
  tmenus all = load_menus("MAIN", main_.ui().texts, main_.ui().language());
  if (!all.empty()) {
    all.front().items.emplace_back();
    for (int i = 0; i < std::ssize(recent_files); ++i) all.front().items.push_back(recent_item(i, recent_files[i]));
  }
  menus->set_menus(all);
  menu_commands.clear();
  collect_commands(all, menu_commands);
}

void tmain_bars::rebuild_buttons() {
  auto text = [&](int number) { return ui_text(main_.ui().texts, number); };
  auto button = [&](int id, int hint) { return tbar_button{id, "command_" + int_to_str(id), text(hint)}; };
  std::vector<tbutton_group> shown;
  groups.clear();
  for (const tgroup_row& row : group_rows) {
    tgroup& commands = groups.emplace_back();
    shown.push_back({.caption = text(row.caption), .picture = "tab_" + int_to_str(std::ssize(groups))});
    std::vector<tbar_button>& row_buttons = shown.back().buttons;
    for (int i = 0; i < row.count; ++i) {
      const int id = commands.own.emplace_back(row.first_command + i);
      if (std::ranges::count(row.lines_before, id) > 0) row_buttons.emplace_back();
      row_buttons.push_back(button(id, row.first_hint + i));
    }
    if (!row.machines) continue;
    row_buttons.emplace_back();
    int hint = first_program_hint;
    for (int id : program_buttons) row_buttons.push_back(button(commands.shared.emplace_back(id), hint++));
  }
  buttons->set_groups(shown);
}

void show_recent_files(tmain_window& main, std::vector<std::string> paths) {
  tmain_bars& bars = main.state<tmain_bars>();
  bars.recent_files = std::move(paths);
  bars.rebuild_menus();
  update_menu_state(main);
}

}  // namespace kv
