// Steps that work the main window, and read its menus and bars.
#include "common/text/format.hpp"
#include "devtools/drive/driver.hpp"
#include "drawing/display/graphics_device.hpp"
#include "platform/gui/clipboard.hpp"
#include "shell/window/commands.hpp"
#include "shell/window/modes.hpp"
#include "shell/window/open_service.hpp"

#include <algorithm>
#include <set>

namespace kv {

namespace {

std::optional<tseen_item> find_item(tdriver& driver, int id) {
  const std::vector<tseen_item> items = seen_menu_items(driver.main().window());
  const auto found = std::ranges::find(items, id, &tseen_item::command);
  return found == items.end() ? std::nullopt : std::optional(*found);
}

tseen_item item_of(tdriver& driver, const std::string& word) {
  if (const auto item = find_item(driver, whole_of(word))) return *item;
  throw tstep_error("no menu item " + word);
}

void command(tdriver& driver, const tdrive_step& step) {
  driver.need_free_window();
  const tseen_item item = item_of(driver, step.word(0));
  if (!item.enabled) return print("grey " + int_to_str(item.command));
  run_command(driver.main(), {.id = item.command, .shift = step.has("shift"), .ctrl = step.has("ctrl")});
}

tscreen_point pixel_at(tdriver& driver, const tdrive_step& step, std::size_t first_word) {
  const tpoint point{real_of(step.word(first_word)), real_of(step.word(first_word + 1))};
  return driver.main().drawing().world_to_screen_opt(point, true);
}

// The mouse where it has come to, with the step's keys down.
tmouse move_there(tdriver& driver, const tdrive_step& step) {
  driver.need_free_window();
  const tscreen_point at = pixel_at(driver, step, 0);
  send_mouse(driver.main().window(), {.at = at});
  return {.at = at, .ctrl = step.has("ctrl"), .shift = step.has("shift")};
}

tmouse press_there(tdriver& driver, const tdrive_step& step) {
  using enum tmouse::taction;
  tmouse mouse = move_there(driver, step);
  mouse.action = step.has("right") ? right_down : step.has("middle") ? middle_down : left_down;
  mouse.left = mouse.action == left_down;
  mouse.middle = mouse.action == middle_down;
  mouse.right = mouse.action == right_down;
  send_mouse(driver.main().window(), mouse);
  return mouse;
}

void drag(tdriver& driver, const tdrive_step& step) {
  const tscreen_point end = pixel_at(driver, step, 2);
  tmouse mouse = press_there(driver, step);
  mouse.action = tmouse::taction::move;
  mouse.at = end;
  send_mouse(driver.main().window(), mouse);
}

void wheel(tdriver& driver, const tdrive_step& step) {
  tmouse mouse = move_there(driver, step);
  mouse.action = tmouse::taction::wheel;
  mouse.wheel = whole_of(step.word(2));
  send_mouse(driver.main().window(), mouse);
}

void key(tdriver& driver, const tdrive_step& step) {
  driver.need_free_window();
  if (!send_key(driver.main().window(), step.word(0))) throw tstep_error("no menu item has the key " + step.word(0));
}

void tab(tdriver& driver, const tdrive_step& step) {
  driver.need_free_window();
  if (!choose_tab(driver.main().window(), whole_of(step.word(0)) - 1)) throw tstep_error("no tab " + step.word(0));
}

void save(tdriver& driver, const tdrive_step& step) {
  const std::string answer = "file " + step.word(0);
  driver.do_next("command 103");
  driver.do_next(answer);
}

void menu(tdriver& driver, const tdrive_step& step) {
  for (const std::string& word : step.words) {
    const auto item = find_item(driver, whole_of(word));
    const std::string state = !item ? " none" : item->enabled ? " on" : " grey";
    print("menu " + word + state + (item && item->checked ? " checked" : ""));
  }
}

void label(tdriver& driver, const tdrive_step& step) {
  print("label " + step.word(0) + " " + quoted_text(item_of(driver, step.word(0)).text));
}

void status(tdriver& driver, const tdrive_step&) {
  std::string line = "status";
  for (const std::string& pane : seen_status(driver.main().window())) line.append(" ").append(quoted_text(pane));
  print(line);
}

void clipboard(tdriver&, const tdrive_step&) {
  print("clipboard " + (clipboard_has_picture() ? "picture" : quoted_text(clipboard_text())));
}

void missing(tdriver& driver, const tdrive_step&) {
  std::set<int> ids;
  for (const tseen_item& item : seen_menu_items(driver.main().window()))
    if (!command_registered(item.command)) ids.insert(item.command);
  std::string line = "missing";
  for (int id : ids) line.append(" ").append(int_to_str(id));
  print(line);
}

bool save_picture(tdriver& driver, const tdrive_step& step) {
  twindow& window = driver.main().window();
  const tpath file = driver.path_of(step.word(0));
  if (step.words.size() == 1) return window.save_picture(file.native());
  if (step.word(1) == "dialog") return driver.newest_dialog()->save_picture(file);
  if (step.word(1) == "menu") return save_menu_picture(window, whole_of(step.word(2)), file);
  return step.word(1) == "area" && save_content_picture(window, file);
}

void picture(tdriver& driver, const tdrive_step& step) {
  if (!save_picture(driver, step)) throw tstep_error("the picture could not be made");
}

void copy(tdriver& driver, const tdrive_step& step) {
  if (copy_file(driver.path_of(step.word(0)), driver.path_of(step.word(1))) != 0) throw tstep_error("can't copy");
}

const tsteps steps{
    {"command", command},
    {"move", [](tdriver& driver, const tdrive_step& step) { move_there(driver, step); }},
    {"click", [](tdriver& driver, const tdrive_step& step) { press_there(driver, step); }},
    {"drag", drag},
    {"wheel", wheel},
    {"key", key},
    {"tab", tab},
    {"open", [](tdriver& driver, const tdrive_step& step) { serve_file(driver.main(), driver.path_of(step.word(0))); }},
    {"save", save},
    {"copy", copy},
    {"wait",
     [](tdriver& driver, const tdrive_step& step) {
       driver.let_time_pass(std::chrono::milliseconds(std::max(0, whole_of(step.word(0)))));
     }},
    {"menu", menu},
    {"label", label},
    {"caption", [](tdriver& driver,
                   const tdrive_step&) { print("caption " + quoted_text(seen_caption(driver.main().window()))); }},
    {"mode", [](tdriver& driver, const tdrive_step&) { print("mode " + int_to_str(command_mode(driver.main()))); }},
    {"status", status},
    {"clipboard", clipboard},
    {"missing", missing},
    {"picture", picture},
};

}  // namespace

}  // namespace kv
