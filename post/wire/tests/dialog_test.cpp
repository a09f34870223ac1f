// What the operator of a wire-EDM machine types in its window.
#include "post/tests/support/post_window.hpp"

namespace kv {
namespace {

TEST(wire_dialogs, keep_the_numbers_that_buttons_change_and_check_the_support) {
  tpost_window window("post_wedm_08", {"sequence text=x machine=wire\npass\nline to=9,9\nend"});
  window.open([&](tdialog& dialog) {
    dialog.click(141);
    EXPECT_EQ(dialog.text(140), "100") << "is the most";
    dialog.click(142);
    dialog.click(142);
    dialog.click(146);
    dialog.type(104, "1000.5");
    window.click_ok_for_message(dialog);
    EXPECT_EQ(dialog.focused(), 104);
    EXPECT_FALSE(file_exists(cnc_file_name(window.document, 1)) || file_exists(rel_file_name(window.document, 1)));
    dialog.type(104, "500*2");
    dialog.click(1);
    EXPECT_TRUE(file_exists(cnc_file_name(window.document, 1)));
  });
  window.open([](tdialog& dialog) {
    EXPECT_EQ(dialog.text(140), "90");
    EXPECT_EQ(dialog.text(145), "6");
    EXPECT_EQ(dialog.text(104), "0");
    dialog.click(2);
  });
}

TEST(wire_dialogs, take_the_program_number_from_the_chosen_sequence) {
  tpost_window window("post_wedm_05", {"sequence machine=wire text=412", "sequence machine=wire text=Die"});
  window.open([](tdialog& dialog) {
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
}

}  // namespace
}  // namespace kv
