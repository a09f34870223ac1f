#include "dgn/tests/design_files.hpp"
#include "tests/support/drive.hpp"

namespace kv::dgn {
namespace {

const tdesign_writer v7{7, true};
const std::string two_levels =
    v7.file(v7.line_between({}, {10, 5, 7}) + v7.on_level(0, v7.group(cell, v7.line_between({3, 0}, {3, 0}))));

TEST(dgn_command, chosen_levels_come_in_name_the_drawing_and_are_undone_at_once) {
  tdrive program;
  program.folder().file("flange.dgn", two_levels);
  EXPECT_EQ(program.run("command 708\nfile flange.dgn\nentries 101\nanswer LAYERSDXF 101=1\ncaption\n"
                        "command 708\npress 102\nanswer OPCOESLEITURA 101=1 103=1\nfile flange.dgn\n"
                        "answer LAYERSDXF\nelements 1\nkey ctrl+z\nelements 1\n"),
            "dialog FILE \"\"\ndialog LAYERSDXF\nentry 1 \"0\" selected\nentry 2 \"1\" selected\n"
            "caption \"Kelvorane - [./flange.kvr]\"\n"
            "dialog FILE \"\"\ndialog OPCOESLEITURA\ndialog LAYERSDXF\n"
            "trpon 3.0000 0.0000\nsgret 0.0000 0.0000 10.0000 7.0000 selected\ntrpon 3.0000 0.0000 selected\n"
            "trpon 3.0000 0.0000\n");
}

TEST(dgn_command, what_was_read_before_an_error_stays) {
  tdrive program;
  program.folder().file("cut.dgn", two_levels.substr(0, two_levels.size() - 20));
  EXPECT_EQ(program.run("command 708\nfile cut.dgn\nanswer LAYERSDXF\nelements 1\ncaption\n"),
            "dialog FILE \"\"\ndialog LAYERSDXF\nerror 100\n"
            "sgret 0.0000 0.0000 10.0000 5.0000 selected\ncaption \"Kelvorane - [sem_nome.kvr]\"\n");
}

}  // namespace
}  // namespace kv::dgn
