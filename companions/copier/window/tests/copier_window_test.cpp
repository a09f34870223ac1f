#include "companions/copier/window/copier_window.hpp"

#include "platform/gui/file_dialog.hpp"
#include "tests/support/sequence_window.hpp"

namespace kv {
namespace {

using enum tcopier_window::tcontrols;

class copier_window : public tsequence_window_test {
 protected:
  tdialog& start() { return open<tcopier_window>(std::vector{part.native()}); }

  const tpath part = document("P1", {"ROUGH/FINISH", "Drill"});
  const tpath program = folder.file("P1.000.cnc", "N1\n");
};

TEST_F(copier_window, proposes_the_name_that_each_of_the_shipped_machines_wants) {
  tdialog& dialog = start();
  std::vector<std::string> names;
  for (int machine = 0; machine < dialog.count(machine_list); ++machine) {
    dialog.choose(machine_list, machine);
    names.push_back(dialog.text(name_field));
  }
  EXPECT_EQ(names, (std::vector<std::string>{"P1.000.cnc", "P1.000.nc", "P1.000.", "P1.000.GEO", "P1.000.sbl"}));
  dialog.click(sequence_name_check);
  EXPECT_EQ(dialog.text(name_field), "P1 - ROUGH_FINISH.sbl");
  dialog.choose(101, 1);
  EXPECT_EQ(dialog.text(name_field), "P1 - Drill.sbl");
  EXPECT_EQ(start().text(name_field), "P1 - ROUGH_FINISH.sbl");
}

TEST_F(copier_window, cuts_no_name_of_a_sequence_and_keeps_a_typed_one) {
  const tpath holes = document("Q", {"Hole D8", "Hole D8.5"});
  tdialog& dialog = open<tcopier_window>(std::vector{holes.native()});
  dialog.click(sequence_name_check);
  dialog.choose(101, 1);
  const auto names = [&] {
    std::string all;
    for (const int machine : {1, 2, 0}) {
      dialog.choose(machine_list, machine);
      all += dialog.text(name_field) + "|";
    }
    return all;
  };
  EXPECT_EQ(names(), "Q - Hole D8.5.nc|Q - Hole D8.5.|Q - Hole D8.5|");
  dialog.click(sequence_name_check);
  EXPECT_EQ(names(), "Q.001.nc|Q.001.|Q.001.cnc|");
  dialog.type(name_field, "O100.txt");
  EXPECT_EQ(names(), "O100.nc|O100.|O100.|");

  folder.file("Q.001.cnc", "N1\n");
  make_folder(folder / "Mill");
  dialog.type(folder_list, (folder / "Mill").text());
  dialog.click(sequence_name_check);
  dialog.choose(machine_list, 1);
  dialog.click(button_ok);
  EXPECT_EQ(bytes_of(folder / "Mill/Q - Hole D8.5.nc"), "N1\r\n");
}

TEST_F(copier_window, copies_asks_before_replacing_and_remembers_the_folders) {
  const tpath mill = folder / "Mill/", lathe = folder / "Torno \u0416/";
  for (const tpath& one : {mill, lathe}) make_folder(one);
  tdialog& dialog = start();
  dialog.click(button_ok);
  EXPECT_EQ(error(), 256);
  dialog.choose(machine_list, 2);
  dialog.type(folder_list, folder.folder().text() + "\\Mill");
  dialog.click(button_ok);
  EXPECT_EQ(bytes_of(mill / "p1.000"), "N1\r\n");
  EXPECT_EQ(dialog.text(120), "Copied 4 bytes: p1.000");
  answer_next_file_question(lathe / "any");
  dialog.click(browse_button);
  dialog.click(button_ok);

  folder.file(program.name(), "N2\n");
  tdialog& again = start();
  EXPECT_EQ(again.entry_text(folder_list, 1), mill.text());
  for (const int answer : {button_yes, button_no}) {
    expect_box("The file already exists. Replace it?", answer);
    again.click(button_ok);
    again.choose(folder_list, 1);
  }
  EXPECT_EQ(bytes_of(lathe / "p1.000") + bytes_of(mill / "p1.000"), "N2\r\nN1\r\n");
  EXPECT_EQ(again.count(folder_list), 2);
  again.choose(101, 1);
  again.double_click(101);
  EXPECT_EQ(error(), 354);
}

// Letters that Windows-1252 lacks are shown as "?".
TEST_F(copier_window, remembers_two_folders_that_look_alike) {
  tdialog& dialog = start();
  const tpath copies[] = {folder / "\u0416/P1.000.cnc", folder / "\u0428/P1.000.cnc"};
  for (const tpath& copy : copies) {
    make_folder(copy.folder());
    answer_next_file_question(copy);
    dialog.click(browse_button);
    dialog.click(button_ok);
    EXPECT_EQ(erase_file(copy), 0);
  }
  for (const tpath& copy : copies) {  // the one that was used before stands second
    dialog.choose(folder_list, 1);
    dialog.click(button_ok);
    EXPECT_TRUE(file_exists(copy));
  }
}

}  // namespace
}  // namespace kv
