// The road from the drawing to the program, on the sample with every kind of wire-EDM operation.
#include "tests/support/drive.hpp"
#include "tests/support/folders.hpp"

#include <gmock/gmock.h>

namespace kv {
namespace {

using testing::AllOf, testing::HasSubstr, testing::Not;

struct wire_road : testing::Test {
  wire_road() {
    EXPECT_THAT(program.run(bytes_of(source_file("samples/wire_parts.drive"))),
                AllOf(Not(HasSubstr("error")), Not(HasSubstr("grey"))));
  }
  std::string run(const std::string& script) { return program.run(steps("open wire_parts.kvr;" + script)); }
  std::string program_of(const std::string& machine) {
    const std::string command = built_file("tools/post_run").native() + " " + machine + " " +
                                (program.folder() / "wire_parts.kvr").native() + " 1";
    return std::system(command.c_str()) == 0 ? bytes_of(program.folder() / "wire_parts.000.cnc") : "";
  }

  tdrive program;
  const std::string select_die = "command 167;set 102=Die;press 112;press 1;";
};

TEST_F(wire_road, leads_to_programs_that_follow_new_dwells) {
  EXPECT_THAT(program_of("post_wedm_06"), HasSubstr("G41"));
  EXPECT_THAT(program_of("post_wedm_17"), AllOf(HasSubstr("G41"), HasSubstr("G42"), Not(HasSubstr("G04"))));
  EXPECT_THAT(run(select_die + "command 4016;answer FIOEDTCANTO 100=2.5;command 4016;read 100 103;press 2"),
              HasSubstr("read 100 \"2.5\"\nread 103 \"0.0\" disabled"));
  EXPECT_THAT(program_of("post_wedm_17"), HasSubstr("G04"));
}

TEST_F(wire_road, an_element_shows_the_true_feed_of_its_pass_and_keeps_its_own_values) {
  const std::string edit = "command 4007;click -140 60;";
  EXPECT_THAT(run("view;" + select_die + "command 4006;answer FIOTECNO 101=100;" + edit +
                  "set 121=0.0125;press 163;press 162;read 101 121;set 101=70;press 1;press 2"),
              HasSubstr("read 101 \"100.000\"\nread 121 \"0.013\"\nerror 256"));
}

TEST_F(wire_road, a_dialog_outlasts_a_pick_and_its_path_can_be_undone) {
  const std::string before = run("command 151;objects");
  EXPECT_EQ(run("click -140 60 shift;command 4001;set 107=Kept;press 500;click 0 0 right;read 107;press 1;key "
                "ctrl+z;command 151;objects"),
            steps("dialog FIO2D;dialog FIO2D;read 107 \"Kept\"") + before);
}

TEST_F(wire_road, the_analysis_reports_a_sequence_and_remembers_its_machine) {
  EXPECT_THAT(run("command 302;set 103=1 104=Shop 112=0.2;press 105;press 1;command 302;read 112;press 2"),
              AllOf(HasSubstr("X travel of the machine exceeded"), HasSubstr("Maximum wire angle exceeded"),
                    HasSubstr("read 112 \"0.200\"")));
}

TEST_F(wire_road, trim_cuts_leave_no_gap) {
  EXPECT_THAT(run(select_die + "command 4006;set 145=1;read 144 146;set 143=0;read 142 145;press 2"),
              AllOf(HasSubstr("read 144 1\nread 146 0"), HasSubstr("read 142 1\nread 145 0")));
}

}  // namespace
}  // namespace kv
