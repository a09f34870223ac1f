// What the operator of a hole-drilling machine types in its window.
#include "post/tests/support/post_window.hpp"

namespace kv {
namespace {

TEST(drilling_dialogs, refuse_a_wrong_field_before_any_file_and_keep_the_right_ones) {
  const struct {
    std::string_view machine;
    int field;
    std::string first, wrong, right, kept;
  } cases[] = {
      {"post_drill_01", 111, "0.200", "1/4", "0.25", "0.250"},
      {"post_drill_01", 116, "10", "1.5", "12", "12"},
      {"post_drill_02", 110, "1.00", "", "0.5", "0.50"},
      {"post_drill_03", 113, "100.0", "10^12", "25*2", "50.0"},
  };
  for (const auto& c : cases) {
    tpost_window window(c.machine, {"sequence text=x machine=wire\npass number=1\nline to=9,9\nend"});
    window.open([&](tdialog& dialog) {
      EXPECT_EQ(dialog.text(c.field), c.first);
      dialog.type(c.field, c.wrong);
      window.click_ok_for_message(dialog);
      EXPECT_EQ(dialog.focused(), c.field);
      EXPECT_FALSE(file_exists(cnc_file_name(window.document, 1)));
      dialog.type(c.field, c.right);
      dialog.click(1);
    });
    EXPECT_TRUE(file_exists(cnc_file_name(window.document, 1)));
    EXPECT_FALSE(file_exists(rel_file_name(window.document, 1)));
    window.open([&](tdialog& dialog) {
      EXPECT_EQ(dialog.text(c.field), c.kept);
      dialog.click(2);
    });
  }
}

TEST(drilling_dialogs, keep_the_fields_before_a_wrong_one_only_for_the_first_machine) {
  for (auto [name, keeps] : {std::pair{"post_drill_01", true}, {"post_drill_03", false}}) {
    tpost_window window(name, {"sequence text=x machine=wire"});
    window.open([&](tdialog& dialog) {
      dialog.type(110, "77");
      dialog.type(112, "");
      dialog.type(113, "77");
      window.click_ok_for_message(dialog);
      dialog.click(2);
    });
    window.open([&](tdialog& dialog) {
      EXPECT_EQ(dialog.text(110).starts_with("77."), keeps) << name;
      EXPECT_FALSE(dialog.text(113).starts_with("77.")) << name;
      dialog.click(2);
    });
  }
}

}  // namespace
}  // namespace kv
