#include "platform/dialogs/plain_dialog.hpp"

#include <functional>
#include <gtest/gtest.h>
#include <initializer_list>

namespace kv {
namespace {

tdialog_item control(tcontrol_description c) { return {.kind = tdialog_item::tkind::control, .control = std::move(c)}; }

// Writes down what the dialog tells it.
struct tlistener : tdialog_program {
  std::string told;
  bool refuses = false, closes = true;
  std::function<void(tdialog&)> at_setup = [](tdialog&) {};

  void setup(tdialog& dialog) override { at_setup(dialog); }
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

class plain_dialog : public testing::Test {
 protected:
  tdialog& open(std::initializer_list<tcontrol_description> controls, std::initializer_list<int> buttons = {1, 2}) {
    tdialog_description description{.caption = "Test"};
    for (const tcontrol_description& c : controls) description.content.items.push_back(control(c));
    for (int id : buttons) description.buttons.push_back({.kind = tcontrol::button, .id = id});
    dialog = make_plain_dialog(description, program);
    program.take();
    return *dialog;
  }
  tlistener program;
  std::unique_ptr<tdialog> dialog;
};

TEST_F(plain_dialog, tells_what_the_operator_does_after_showing_it) {
  tdialog& d = open({{.kind = tcontrol::edit, .id = 101},
                     {.kind = tcontrol::check, .id = 102},
                     {.kind = tcontrol::radio, .id = 103},
                     {.kind = tcontrol::radio, .id = 104},
                     {.kind = tcontrol::radio, .id = 105, .choice = 1},
                     {.kind = tcontrol::editable_combo, .id = 106, .entries = {"Fresa", "Broca"}}});
  d.type(101, "12");
  EXPECT_EQ(program.take(), "101 text");
  d.click(102);
  EXPECT_EQ(program.take(), "101 left, 102 focused, 102 clicked on");
  d.click(104);
  EXPECT_EQ(program.take(), "102 left on, 104 focused, 104 clicked on");
  EXPECT_FALSE(d.checked(103));
  EXPECT_TRUE(d.checked(105)) << "another choice";
  d.choose(106, 1);
  EXPECT_EQ(program.take(), "104 left on, 106 focused, 106 text, 106 selected");
  EXPECT_EQ(d.text(106), "Broca");
  d.type(106, "Macho");
  EXPECT_EQ(program.take(), "106 text");
  EXPECT_EQ(d.selected(106), -1);
}

TEST_F(plain_dialog, a_program_hears_only_of_changed_texts_when_it_acts_itself) {
  tdialog& d = open({{.kind = tcontrol::edit, .id = 101},
                     {.kind = tcontrol::check, .id = 102},
                     {.kind = tcontrol::combo, .id = 103, .entries = {"a", "b"}}});
  d.set_text(101, "5");
  EXPECT_EQ(program.take(), "101 text");
  d.set_text(101, "5");
  d.check(102, true);
  d.select(103, 1);
  EXPECT_EQ(program.take(), "");
  EXPECT_EQ(d.text(103), "b");
}

TEST_F(plain_dialog, what_is_missing_hidden_or_disabled_takes_no_input) {
  tdialog_description description;
  description.content.items = {{.kind = tdialog_item::tkind::group,
                                .id = 300,
                                .items = {control({.kind = tcontrol::edit, .id = 101, .unit_id = 200, .pick_id = 501}),
                                          control({.kind = tcontrol::check, .id = 102, .disabled = true})}}};
  dialog = make_plain_dialog(description, program);
  tdialog& d = *dialog;
  EXPECT_TRUE(d.visible(501) && d.enabled(501) && !d.enabled(102));
  d.show(101, false);
  EXPECT_FALSE(d.visible(501) || d.visible(200)) << "they belong to the field";
  d.show(101, true);
  d.enable(300, false);
  EXPECT_FALSE(d.enabled(101) || d.enabled(501));
  program.take();
  for (int id : {101, 102, 501, 999}) d.click(id), d.type(id, "x"), d.choose(id, 0), d.set_text(999, "x");
  EXPECT_EQ(program.take(), "");
  EXPECT_EQ(d.text(101) + d.text(999), "");
  EXPECT_FALSE(d.has(999) || d.checked(102) || d.checked(999));
  EXPECT_EQ(d.selected(999), -1);
}

TEST_F(plain_dialog, typing_and_pasting_keep_to_the_field) {
  tdialog& d = open({{.kind = tcontrol::edit, .id = 101}, {.kind = tcontrol::edit, .id = 102, .read_only = true}});
  d.set_text_limit(101, 4);
  d.type(101, "123456");
  EXPECT_EQ(d.text(101), "1234");
  plain_clipboard = "7,8\r\nnext";
  d.paste_into(101);
  d.paste_into(102);
  EXPECT_EQ(d.text(101) + "/" + d.text(102), "7,8/");
  d.set_text(101, "a longer text");
  EXPECT_EQ(d.text(101), "a longer text");
}

TEST_F(plain_dialog, lists_keep_their_order_values_and_selection) {
  tdialog& d = open({{.kind = tcontrol::list, .id = 100, .sorted = true, .multi_select = true}});
  EXPECT_EQ(d.add_entry(100, "Furo", 1), 0);
  EXPECT_EQ(d.add_entry(100, "canal", 2), 0);
  d.select(100, 1);
  EXPECT_EQ(d.add_entry(100, "Face", 3), 1);
  EXPECT_EQ(d.entry_value(100, d.selected(100)), 1) << "it moved with its entry";
  EXPECT_EQ(d.find_entry(100, "CANAL"), 0);
  d.choose_also(100, 0);
  EXPECT_TRUE(d.entry_selected(100, 0) && !d.entry_selected(100, 1) && d.entry_selected(100, 2));
  d.remove_entry(100, 0);
  EXPECT_EQ(d.selected(100), -1);
  EXPECT_TRUE(d.entry_selected(100, 1));
  program.take();
  d.choose(100, 1);
  d.choose(100, 1);
  EXPECT_EQ(program.take(), "100 selected") << "the second choice changes nothing";
  d.double_click(100);
  EXPECT_EQ(program.take(), "100 double");
}

TEST_F(plain_dialog, an_updown_steps_the_number_of_its_partner) {
  tdialog& d = open({{.kind = tcontrol::edit, .id = 120},
                     {.kind = tcontrol::updown, .id = 110, .partner = 120, .minimum = 1, .maximum = 50}});
  d.set_position(110, 60);
  EXPECT_EQ(d.text(120), "50");
  d.type(120, "20");
  EXPECT_EQ(d.position(110), 20);
  program.take();
  d.choose(110, 21);
  EXPECT_EQ(program.take(), "120 text, 110 scrolled");
}

TEST(scripted_runner, ends_as_the_operator_ends_it) {
  struct tcase {
    int id;
    bool refuses, closes;
    int result;
    const char* told;
  };
  for (const tcase& c : {tcase{1, false, true, 1, "1 clicked"}, tcase{1, false, false, 2, "1 clicked, 2 clicked"},
                         tcase{1, true, true, 2, "1 clicked, 2 clicked"}, tcase{2, false, false, 2, "2 clicked"},
                         tcase{998, false, true, 2, "998 clicked, 2 clicked"}}) {
    tlistener program;
    program.refuses = c.refuses, program.closes = c.closes;
    tdialog_description description;
    for (int id : {1, 998}) description.buttons.push_back({.kind = tcontrol::button, .id = id});
    tscripted_runner runner;
    runner.answer([&](tdialog& d) {
      d.focus(c.id);
      program.take();
      d.click(c.id);
    });
    EXPECT_EQ(runner.run(nullptr, description, program), c.result);
    EXPECT_EQ(program.told, c.told);
  }
}

TEST(scripted_runner, answers_dialogs_in_the_order_in_which_they_open) {
  tscripted_runner runner;
  tdialog_description outer{.caption = "Outer"}, inner{.caption = "Inner"};
  outer.buttons = {{.kind = tcontrol::button, .id = 30}};
  struct topener : tdialog_program {
    tscripted_runner& runner;
    const tdialog_description& inner;
    int inner_result = 0;
    topener(tscripted_runner& r, const tdialog_description& i) : runner(r), inner(i) {}
    bool notice(tdialog& dialog, int id, tnotice what) override {
      if (id != 30 || what != tnotice::clicked) return false;
      tdialog_program nothing;
      inner_result = runner.run(nullptr, inner, nothing);
      dialog.end(20);
      return true;
    }
  } program(runner, inner);
  std::string seen;
  runner.answer([&](tdialog& d) { seen += d.caption(), d.click(30), seen += d.caption(); });
  runner.answer([&](tdialog& d) { seen += d.caption(), d.end(7), d.end(8); });
  EXPECT_EQ(runner.run(nullptr, outer, program), 20);
  EXPECT_EQ(program.inner_result, 7);
  EXPECT_EQ(seen, "OuterInnerOuter");
  EXPECT_EQ(runner.run(nullptr, inner, program), 2);
  EXPECT_EQ(runner.unanswered(), std::vector<std::string>{"Inner"});
}

}  // namespace
}  // namespace kv
