#include "devtools/dialog_sample/sample_form.hpp"

#include "platform/dialogs/plain_dialog.hpp"
#include "tests/support/gui.hpp"

#include <gtest/gtest.h>

namespace kv {
namespace {

// Opens the dialog, goes on with what the last run left, and tells what it saw on the way.
struct toutcome {
  int result = 0;
  tsample sample;
  std::string seen;
  friend bool operator==(const toutcome&, const toutcome&) = default;
};

void act(tdialog& d, std::string& seen) {
  auto look = [&] {
    for (int id = 100; id <= 161; ++id)
      if (d.has(id)) seen.append(d.text(id)).append(d.checked(id) ? "+" : "").append(d.enabled(id) ? "|" : "-|");
    seen.append(std::to_string(d.focused())).append("\n");
  };
  look();
  d.type(100, "Furo com nome longo");
  d.type(101, "10*2,1/2");
  d.type(104, "5");
  d.click(124);
  d.type(125, "22.5");
  d.click(126);
  d.choose(142, 2);
  d.type(143, "1/3");
  look();
  d.click(1);  // a plane is missing
  look();
  d.type(104, "5,-5");
  d.type(143, "80");
  d.click(160);
  d.type(161, "+8");
  look();
  d.click(1);
}

TEST(sample_form, gives_the_same_with_and_without_a_window) {
  toutcome plain, shown;
  auto run = [](tdialog_runner& runner, toutcome& outcome) {
    tui ui(runner, in_english);
    tdisplay_units units = sample_units();
    outcome.result = sample_form.run(ui, units, outcome.sample);
  };
  std::string* seen = &plain.seen;
  auto operate = [&](tdialog& d) { act(d, *seen); };
  auto read_error = [&](tdialog& box) {
    seen->append(box.caption()).append(": ").append(box.text(101)).append("\n");
    box.click(1);
  };

  tscripted_runner runner;
  runner.answer(operate);
  runner.answer(read_error);
  run(runner, plain);

  seen = &shown.seen;
  tapplication& application = test_application();
  application.answer_next_dialog(operate);
  application.answer_next_dialog(read_error);
  run(application.dialogs(), shown);

  EXPECT_EQ(plain.result, 1);
  EXPECT_EQ(plain.sample.name, "Furo com nome longo");
  EXPECT_EQ(plain.sample.centre, (tpoint{20, 0.5}));
  EXPECT_EQ(plain.sample.bottom, -5);
  EXPECT_FALSE(plain.sample.clockwise);
  EXPECT_NE(plain.seen.find("Values are missing in this field."), std::string::npos);
  EXPECT_EQ(shown.seen, plain.seen);
  EXPECT_EQ(shown, plain);
}

}  // namespace
}  // namespace kv
