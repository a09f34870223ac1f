#include "shell/launching/launching.hpp"

#include "platform/base/stand_ins.hpp"
#include "platform/gui/clipboard.hpp"
#include "tests/support/main_window.hpp"

namespace kv {
namespace {

using launching = twindow_test;

TEST_F(launching, tells_of_a_program_that_does_not_start) {
  dialogs.answer([&](tdialog& error) { EXPECT_EQ(error.text(101), error_text(main().ui().errors.texts, 271)); });
  EXPECT_FALSE(launch_program(main(), "no_such_program"));
}

TEST_F(launching, hands_on_one_argument_and_the_editor_its_text) {
  std::vector<std::string> told;
  stand_ins().start_program = [&](const tpath& program, const std::vector<std::string>& arguments) {
    told.push_back(program.name());
    told.insert(told.end(), arguments.begin(), arguments.end());
  };
  stand_ins().hand_text = [&](std::string_view text) { told.emplace_back(text); };
  launch_program(main(), "pos/post_mill_24", tpath("/My Jobs/a.kvr"));
  send_text_to_editor(main(), "N10\r\nN20");
  stand_ins() = {};
  EXPECT_EQ(told, (std::vector<std::string>{"post_mill_24", "/My Jobs/a.kvr", "kelvo_editor", "N10\r\nN20"}));
  EXPECT_EQ(clipboard_text(), "N10\r\nN20");
}

}  // namespace
}  // namespace kv
