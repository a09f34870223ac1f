#include "platform/dialogs/plain_dialog.hpp"

#include "platform/dialogs/tests/operator_steps.hpp"

#include <functional>
#include <gtest/gtest.h>
#include <initializer_list>

namespace kv {
namespace {

// The operator as a script plays him.
class tscripted_operator : public toperator {
 public:
  explicit tscripted_operator(tdialog& dialog) : dialog_(dialog) {}
  void click(int id) override { dialog_.click(id); }
  void double_click(int id, int) override { dialog_.double_click(id); }
  void type(int id, std::string_view text) override { dialog_.type(id, text); }
  void choose(int id, int entry) override { dialog_.choose(id, entry); }
  void choose_also(int id, int entry) override { dialog_.choose_also(id, entry); }

 private:
  tdialog& dialog_;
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
  dialog = make_plain_dialog(operated_dialog(), program);
  tscripted_operator script(*dialog);
  run_operator_steps(script, *dialog, program);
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
