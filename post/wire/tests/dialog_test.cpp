// What the operator of a wire-EDM machine types in its window.
#include "common/sequences/sequence_files.hpp"
#include "devtools/jobs/job_text.hpp"
#include "platform/dialogs/plain_dialog.hpp"
#include "post/window/machine_dialog.hpp"
#include "tests/support/scratch.hpp"

#include <functional>
#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(wire_dialogs, keep_the_numbers_that_buttons_change_and_check_the_support) {
  tscratch folder;
  tpath document = folder / "part.kvr";
  ASSERT_EQ(write_job(read_job("sequence text=x machine=wire\npass\nline to=9,9\nend"), document, 1), 0);
  tscripted_runner runner;
  tui ui(runner, portugues);
  const tpost_machine& machine = *find_post_machine("post_wedm_08");
  auto run = [&](std::function<void(tdialog&)> operate) {
    tpost_dialog program(machine, ui, document);
    runner.answer(std::move(operate));
    ui.run_dialog(machine.dialog(portugues), program);
  };
  run([&](tdialog& dialog) {
    dialog.click(141);
    EXPECT_EQ(dialog.text(140), "100") << "is the most";
    dialog.click(142);
    dialog.click(142);
    dialog.click(146);
    dialog.type(104, "1000.5");
    runner.answer([](tdialog& box) { box.click(1); });
    dialog.click(1);
    EXPECT_EQ(dialog.focused(), 104);
    EXPECT_FALSE(file_exists(cnc_file_name(document, 1)) || file_exists(rel_file_name(document, 1)));
    dialog.type(104, "500*2");
    dialog.click(1);
    EXPECT_TRUE(file_exists(cnc_file_name(document, 1)));
  });
  run([](tdialog& dialog) {
    EXPECT_EQ(dialog.text(140), "90");
    EXPECT_EQ(dialog.text(145), "6");
    EXPECT_EQ(dialog.text(104), "0");
    dialog.click(2);
  });
}

TEST(wire_dialogs, take_the_program_number_from_the_chosen_sequence) {
  tscratch folder;
  tpath document = folder / "part.kvr";
  for (int number = 1; std::string name : {"412", "Die"})
    ASSERT_EQ(write_job(read_job("sequence machine=wire text=" + name), document, number++), 0);
  tscripted_runner runner;
  tui ui(runner, portugues);
  const tpost_machine& machine = *find_post_machine("post_wedm_05");
  tpost_dialog program(machine, ui, document);
  runner.answer([](tdialog& dialog) {
    EXPECT_EQ(dialog.text(103), "1");
    dialog.click(131);
    EXPECT_EQ(dialog.text(103), "412");
    dialog.choose(101, 1);
    EXPECT_EQ(dialog.text(103), "1");
    dialog.choose(101, 0);
    EXPECT_EQ(dialog.text(103), "412");
    dialog.click(182);
    dialog.click(181);
    EXPECT_EQ(dialog.text(180), "01");
    dialog.click(2);
  });
  ui.run_dialog(machine.dialog(portugues), program);
}

}  // namespace
}  // namespace kv
