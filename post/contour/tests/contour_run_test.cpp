// What all grinders, sanders, welders and cutters take, refuse and keep.
#include "post/contour/tests/blocks.hpp"
#include "post/window/machine_dialog.hpp"

#include <functional>
#include <tuple>

namespace kv::blocks {
namespace {

TEST(contour_machines, take_the_plain_sample_and_refuse_what_leaves_the_plane) {
  for (std::string name : {"grind_01", "grind_02", "grind_03", "grind_04", "grind_05", "grind_06", "grind_07",
                           "grind_08", "grind_09", "sander_01", "weld_01", "cut_01", "laser_01", "laser_02"}) {
    const tpost_description& post = find_post_machine("post_" + name)->description;
    SCOPED_TRACE(post.name);
    const bool mills = post.process == maq_fresa;
    const tpost_test test{.machine = post.name};
    const tpost_result plain =
        test.run(bytes_of(source_file(mills ? "samples/milling_plain.job" : "samples/wire_plain.job")));
    EXPECT_EQ(plain.error, 0);
    EXPECT_EQ(plain.report.empty(), !post.writes_report);
    EXPECT_EQ(test.run(mills ? "sequence machine=wire" : "sequence").error, 307);
    EXPECT_EQ(run(post.name, mills ? "level_line to=5,0 z=1" : "pass operation=taper").error, 398);
    EXPECT_EQ(run(post.name, mills ? "hole centre=1,1" : "pass operation=two_profiles").error, 398);
    // The second end closes an operation without moves.
    EXPECT_EQ(run(post.name, "line to=5,0\nend").program, run(post.name, "line to=5,0").program);
  }
  EXPECT_EQ(run("post_grind_04", "tool operation=pocket number=1").error, 398);
  EXPECT_EQ(run("post_laser_01", "tool operation=pocket number=1").error, 0);
  EXPECT_EQ(run("post_laser_01", "tool operation=profile number=100").error, 452);
}

struct twindow {
  tscratch folder;
  tpath document = folder / "part.kvr";
  tscripted_runner runner;
  tui ui{runner, portugues};

  void open(std::string_view name, std::function<void(tdialog&)> operate) {
    ASSERT_EQ(write_job(read_job(operation(name, "line to=5,0")), document, 1), 0);
    const tpost_machine& machine = *find_post_machine(name);
    tpost_dialog program(machine, ui, document);
    runner.answer(std::move(operate));
    ui.run_dialog(machine.dialog(portugues), program);
  }
};

TEST(contour_machines, refuse_a_wrong_field_before_any_file_is_made) {
  const std::tuple<std::string_view, tcontrol_values, int, int> cases[] = {
      {"post_grind_08", {{105, "wide"}}, 105, 262},
      {"post_grind_09", {{150, "abc"}}, 150, 256},
      {"post_sander_01", {{110, ""}}, 110, 262},
      {"post_sander_01", {{110, "10.1"}}, 110, 256},
      {"post_sander_01", {{111, "0.009"}}, 111, 256},
      {"post_laser_01", {{143, "x"}}, 143, 256},
      {"post_laser_02", {{146, "101"}, {147, "100"}}, 146, 256}};
  for (const auto& [machine, values, field, error] : cases) {
    SCOPED_TRACE(machine);
    EXPECT_EQ(run(machine, "line to=5,0", values).error, error);
    twindow window;
    window.open(machine, [&](tdialog& dialog) {
      for (const auto& [id, text] : values) dialog.type(id, text);
      window.runner.answer([](tdialog& box) { box.click(1); });
      dialog.click(1);
      EXPECT_EQ(dialog.focused(), field);
      dialog.click(2);
    });
    EXPECT_FALSE(file_exists(cnc_file_name(window.document, 1)) || file_exists(rel_file_name(window.document, 1)));
  }
}

TEST(contour_machines, keep_their_numbers) {
  twindow window;
  window.open("post_laser_01", [](tdialog& dialog) {
    dialog.type(144, "12.5");
    dialog.type(146, "2.6");
    dialog.click(1);
  });
  EXPECT_EQ(post_settings("post_laser_01", false).read_int("quantx", 0), 3);
  window.open("post_laser_01", [](tdialog& dialog) {
    EXPECT_EQ(dialog.text(144), "12.500");
    EXPECT_EQ(dialog.text(146), "3");
    dialog.click(2);
  });
}

TEST(profile_grinder, gives_the_name_of_its_table_back_to_the_window) {
  twindow window;
  window.open("post_grind_09", [](tdialog& dialog) {
    dialog.type(102, "gear 12");
    dialog.double_click(101);
    EXPECT_EQ(dialog.text(102), "gear_12");
    dialog.click(2);
  });
  EXPECT_TRUE(bytes_of(cnc_file_name(window.document, 1)).starts_with("BEGIN gear_12.TAB\r\n"));
}

}  // namespace
}  // namespace kv::blocks
