#pragma once
// What an operator does to a dialog and what its program must hear, with a window and without one.
#include "platform/dialogs/dialog.hpp"

#include <functional>
#include <gtest/gtest.h>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace kv {

inline tdialog_item control(tcontrol_description c) {
  return {.kind = tdialog_item::tkind::control, .control = std::move(c)};
}

// Writes down what the dialog tells it.
struct tlistener : tdialog_program {
  std::string told;
  bool refuses = false, closes = true;

  bool notice(tdialog& dialog, int id, tnotice what) override {
    static constexpr std::string_view names[] = {"clicked", "double", "selected", "text",
                                                 "focused", "left",   "scrolled"};
    if (!told.empty()) told += ", ";
    told += std::to_string(id) + " " + std::string(names[static_cast<int>(what)]);
    if (dialog.checked(id)) told += " on";
    return refuses;
  }
  bool can_close(tdialog&) override { return closes; }
  std::string take() { return std::exchange(told, {}); }
};

class toperator {
 public:
  virtual ~toperator() = default;
  virtual void click(int id) = 0;
  virtual void double_click(int id, int entry) = 0;
  virtual void type(int id, std::string_view text) = 0;
  virtual void choose(int id, int entry) = 0;
  virtual void choose_also(int id, int entry) = 0;
};

inline tdialog_description operated_dialog() {
  tdialog_description description{.caption = "Test"};
  description.content.items = {
      control({.kind = tcontrol::edit, .id = 101, .caption = "Text", .pick_id = 501}),
      control({.kind = tcontrol::check, .id = 102, .caption = "Check"}),
      control({.kind = tcontrol::radio, .id = 103, .caption = "First"}),
      control({.kind = tcontrol::radio, .id = 104, .caption = "Second"}),
      control({.kind = tcontrol::radio, .id = 105, .caption = "Other", .choice = 1}),
      control({.kind = tcontrol::editable_combo, .id = 106, .caption = "Tool", .entries = {"Fresa", "Broca"}}),
      control({.kind = tcontrol::combo, .id = 107, .caption = "Mode", .entries = {"a", "b", "c"}}),
      control({.kind = tcontrol::list, .id = 108, .lines = 6, .entries = {"1", "2", "3", "4"}, .multi_select = true}),
      control({.kind = tcontrol::edit, .id = 109, .caption = "Steps"}),
      control({.kind = tcontrol::updown, .id = 110, .partner = 109, .minimum = 1, .maximum = 50}),
      control({.kind = tcontrol::edit, .id = 111, .caption = "Off", .disabled = true}),
      control({.kind = tcontrol::edit, .id = 112, .caption = "Text", .read_only = true}),
      control({.kind = tcontrol::edit, .id = 113, .caption = "Lines", .lines = 3}),
  };
  for (int id : {1, 2, 998}) description.buttons.push_back({.kind = tcontrol::button, .id = id, .caption = "Button"});
  return description;
}

// The dialog stands as the program has set it up, with the first field in focus.
inline void run_operator_steps(toperator& who, tdialog& dialog, tlistener& program) {
  struct tstep {
    std::function<void()> act;
    std::string_view told;
  };
  const std::vector<tstep> steps = {
      {[&] { who.type(101, "12"); }, "101 text"},
      {[&] { who.type(101, "12"); }, "101 text"},
      {[&] { who.click(102); }, "101 left, 102 focused, 102 clicked on"},
      {[&] { who.click(102); }, "102 clicked"},
      {[&] { who.click(104); }, "102 left, 104 focused, 104 clicked on"},
      {[&] { who.click(104); }, "104 clicked on"},
      {[&] { who.choose(106, 1); }, "104 left on, 106 focused, 106 text, 106 selected"},
      {[&] { who.type(106, "fresa"); }, "106 text"},
      {[&] { who.choose(107, 2); }, "106 left, 107 focused, 107 selected"},
      {[&] { who.choose(107, 2); }, ""},
      {[&] { who.choose(108, 1); }, "107 left, 108 focused, 108 selected"},
      {[&] { who.choose_also(108, 3); }, "108 selected"},
      {[&] { who.choose_also(108, 1); }, "108 selected"},
      {[&] { who.choose(108, 3); }, "108 selected"},
      {[&] { who.double_click(108, 3); }, "108 double"},
      {[&] { who.type(109, "20"); }, "108 left, 109 focused, 109 text"},
      {[&] { who.choose(110, 21); }, "109 text, 110 scrolled"},
      {[&] { who.type(111, "1"); }, ""},
      {[&] { who.type(112, "1"); }, "109 left, 112 focused"},
      {[&] { who.type(113, "a\r\nb"); }, "112 left, 113 focused, 113 text"},
      {[&] { who.click(501); }, "113 left, 501 focused, 501 clicked"},
      {[&] { who.click(998); }, "501 left, 998 focused, 998 clicked"},
  };
  program.take();
  for (std::size_t i = 0; i < steps.size(); ++i) {
    steps[i].act();
    EXPECT_EQ(program.take(), steps[i].told) << "step " << i;
  }
  EXPECT_EQ(dialog.text(101), "12");
  EXPECT_TRUE(dialog.checked(104) && dialog.checked(105) && !dialog.checked(103));
  EXPECT_EQ(dialog.text(106), "fresa");
  EXPECT_EQ(dialog.selected(106), -1) << "a typed name is no choice";
  EXPECT_EQ(dialog.text(107), "c");
  EXPECT_TRUE(dialog.entry_selected(108, 3) && !dialog.entry_selected(108, 1));
  EXPECT_EQ(dialog.text(109), "21");
  EXPECT_EQ(dialog.text(113), "a\r\nb");
}

}  // namespace kv
