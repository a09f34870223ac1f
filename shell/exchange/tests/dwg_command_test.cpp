#include "exchange/dwg/tests/drawing_writer.hpp"
#include "tests/support/drive.hpp"

namespace kv {
namespace {

// The user's coordinate system is turned by a quarter.
std::string two_spaces() {
  dwg_test::tdrawing_writer file;
  file.header = {.x_direction = {0, 1, 0}, .y_direction = {-1, 0, 0}};
  file.point({3, 0});
  file.layer = file.add_layer("part");
  file.line({0, 0}, {10, 5});
  file.block = dwg_test::paper_space;
  file.circle({1, 1}, 2);
  return file.bytes();
}

TEST(dwg_command, reads_the_chosen_layers_with_the_options_of_the_last_time) {
  tdrive program;
  program.folder().file("flange.dwg", two_spaces());
  EXPECT_EQ(program.run("command 707\npress 102\nanswer OPCOESLEITURADWG 103=1 106=0\nfile flange.dwg\n"
                        "answer LAYERSDXF 101=part\ncaption\nopen flange.dwg\nanswer LAYERSDXF 101=part\n"
                        "command 707\npress 102\nread 105 106\nanswer OPCOESLEITURADWG 105=0 106=1\nfile flange.dwg\n"
                        "answer LAYERSDXF\nelements 1\n"),
            "dialog FILE \"\"\ndialog OPCOESLEITURADWG\ndialog FEED_BACK2\ndialog LAYERSDXF\n"
            "caption \"Kelvorane - [./flange.kvr]\"\ndialog FEED_BACK2\ndialog LAYERSDXF\n"
            "dialog FILE \"\"\ndialog OPCOESLEITURADWG\nread 105 1\nread 106 0\ndialog FEED_BACK2\ndialog LAYERSDXF\n"
            "sgret 0.0000 0.0000 5.0000 -10.0000\nsgret 0.0000 0.0000 5.0000 -10.0000\n"
            "trcir 1.0000 1.0000 2.0000 selected\n");
}

TEST(dwg_command, shows_errors_behind_the_layers_and_keeps_what_was_read) {
  dwg_test::tdrawing_writer damaged;
  damaged.line({0, 0}, {1, 1}).wrong_checksum = true;
  damaged.point({3, 0});
  tdrive program;
  program.folder().file("damaged.DWG", damaged.bytes());
  program.folder().file("old.dwg", "AC1009");
  EXPECT_EQ(program.run("open damaged.DWG\nanswer LAYERSDXF\nopen old.dwg\nanswer LAYERSDXF\nelements 1\ncaption\n"),
            "dialog FEED_BACK2\ndialog LAYERSDXF\nerror 100\ndialog LAYERSDXF\nerror 480\n"
            "trpon 3.0000 0.0000 selected\ncaption \"Kelvorane - [sem_nome.kvr]\"\n");
}

}  // namespace
}  // namespace kv
