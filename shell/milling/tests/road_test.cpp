// The road from the drawing to the program, on the sample plate.
#include "shell/milling/tests/scripts.hpp"
#include "tests/support/folders.hpp"

namespace kv::milling_scripts {
namespace {

struct milling_road : testing::Test {
  milling_road() { EXPECT_THAT(program.run(bytes_of(source_file("samples/plate.drive"))), Not(HasSubstr("error"))); }
  std::string run(const std::string& script) { return program.run(steps("open plate.kvr;" + script)); }

  tdrive program;
};

TEST_F(milling_road, a_pocket_that_is_edited_after_a_new_start_keeps_its_islands) {
  const std::string before = run("elements Pocket");
  EXPECT_EQ(
      run("command 167;set 102=Pocket;press 112;press 1;command 3005;answer FREPOCK 153=555;press 6;command "
          "151;elements Pocket"),
      steps("dialog ATNOME;dialog FREPOCK;question \"Attention\" \"The pocket has no lateral allowance. Continue?\"") +
          before);
}

TEST_F(milling_road, new_machining_data_never_compensate_a_pocket) {
  EXPECT_THAT(
      run("command 163;command 3008;answer FREPROC 113=444 131=1;press 7;command 151;"
          "command 167;set 102=Pocket;press 112;press 1;command 3008;read 113 130;press 2;command 151;"
          "command 167;set 102=Outline;press 112;press 1;command 3008;read 113;press 2"),
      AllOf(HasSubstr("(Outline)"), HasSubstr("read 113 \"444.0\"\nread 130 1"), EndsWith("read 113 \"1140.0\"\n")));
}

}  // namespace
}  // namespace kv::milling_scripts
