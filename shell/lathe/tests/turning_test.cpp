// The turning commands, as an operator gives them.
#include "shell/milling/tests/scripts.hpp"
#include "tests/support/folders.hpp"

namespace kv::milling_scripts {
namespace {

const std::string shoulder =
    "command 5002;answer TORMACPERF 100=0,10 102=-1 103=-30,10 105=1 106=20 107=0;click -15 10 shift;";

std::string only(const std::string& name) { return "command 151;command 167;set 102=" + name + ";press 112;press 1;"; }

struct sample_shaft : testing::Test {
  sample_shaft() { EXPECT_THAT(program.run(bytes_of(source_file("samples/shaft.drive"))), Not(HasSubstr("error"))); }
  std::string run(const std::string& script) { return program.run(steps("open shaft.kvr;" + script)); }
  std::string program_by(const std::string& post) {
    const std::string call =
        built_file("tools/post_run").native() + " " + post + " " + (program.folder() / "shaft.kvr").native() + " 1";
    return std::system(call.c_str()) == 0 ? bytes_of(program.folder() / "shaft.000.cnc") : "";
  }

  tdrive program;
};

TEST_F(sample_shaft, becomes_a_program_that_follows_its_changes) {
  EXPECT_THAT(program_by("post_lathe_13"),
              testing::ContainsRegex("T01.*T02.*G42.*Z-29.*T07.*T11.*T16.*T15.*S190 M03.*T10"));
  // The other control has no cycle for a tap, which an edit takes out of the sequence.
  run(only("Tap") + "command 5011;press 1");
  EXPECT_THAT(program_by("post_lathe_12"), HasSubstr("PARTING 3"));
  run(only("Finish") + "command 5014;answer TORTECGER 110=33,34 114=0.077");
  EXPECT_THAT(program_by("post_lathe_13"), AllOf(HasSubstr("T3334"), HasSubstr(".077")));
  run(only("Finish") + "command 5005;press 1");
  EXPECT_THAT(program_by("post_lathe_13"), AllOf(HasSubstr("T07"), Not(HasSubstr("T33"))));
}

TEST_F(sample_shaft, an_element_gets_a_feed_of_its_own) {
  EXPECT_THAT(run(only("Finish") + "command 5013;click -15 10;read 101 111;answer TOREDTELEM 101=0.055"),
              HasSubstr("read 101 \"0.090\"\nread 111 3 \"Right\""));
  EXPECT_THAT(program_by("post_lathe_13"), HasSubstr(".055"));
}

TEST(turning_commands, give_an_element_of_the_profile_its_own_allowance) {
  const std::string pick = "command 5001;click -15 10;";
  EXPECT_THAT(
      tdrive().run(steps(shoulder + pick + "read 100;answer TOREDTOFF 101=0.5;" + pick + "read 100 101;press 2")),
      AllOf(HasSubstr("read 100 0"), HasSubstr("read 100 1\nread 101 \"0.500\"")));
}

TEST_F(sample_shaft, an_edit_that_changes_nothing_gives_the_same_operation) {
  const std::pair<std::string, int> operations[] = {{"Rough", 5003}, {"Finish", 5005}, {"Face", 5006}, {"Groove", 5008},
                                                    {"Part", 5009},  {"Thread", 5010}, {"Tap", 5011},  {"Drill", 5012}};
  std::string edits, listing = "command 151;echo paths;";
  for (const auto& [name, command] : operations) {
    edits += only(name) + "command " + std::to_string(command) + ";press 1;";
    listing += "elements " + name + ";bytes " + name + " 0;";
  }
  const std::string before = run(listing);
  EXPECT_THAT(run(edits + listing + "sequences"), AllOf(HasSubstr(before), HasSubstr("objects= ")));
}

TEST(turning_commands, follow_the_selection) {
  const std::string ask = "menu 5001 5003 5004 5005 5006 5013 5014;";
  EXPECT_EQ(after(shoulder + "command 5005;answer TORACAB 100=F 126=1 108=1;", ask + only("F") + ask),
            steps("menu 5001 on;menu 5003 on;menu 5004 grey;menu 5005 on;menu 5006 on;menu 5013 grey;menu 5014 grey;"
                  "dialog ATNOME;menu 5001 grey;menu 5003 grey;menu 5004 grey;menu 5005 on;menu 5006 on;menu 5013 "
                  "on;menu 5014 on"));
}

TEST(turning_commands, refuse_what_cannot_be_cut) {
  EXPECT_EQ(after(square, "command 5003"), "error 415\n");
  EXPECT_EQ(after(shoulder, "command 5008;answer TORSANG 120=7,7 122=7;set 122=8 116=0 117=0;press 1"),
            steps("dialog TORSANG;error 461;error 455"));
}

TEST(turning_commands, rough_a_casting_and_edit_it_from_its_own_copies) {
  const std::string casting =
      "command 5002;answer TORMACPERF 100=0,15 102=0 103=-25,15 105=0 106=20;click -10 15 shift;";
  tdrive program;
  const std::string made =
      after(program, shoulder + casting + "command 5004;answer TORDESBIRR 100=Cast 101=5,25;",
            "elements Cast;echo again;" + only("Cast") + "menu 5003;command 5004;press 1;command 151;elements Cast");
  const std::string path = made.substr(0, made.find("again"));
  EXPECT_THAT(path, HasSubstr("sgret"));
  EXPECT_THAT(made, EndsWith("menu 5003 grey\ndialog TORDESBIRR\n" + path));
}

TEST(turning_commands, leave_a_machining_of_another_kind_alone) {
  EXPECT_THAT(after(shoulder + "command 5012;answer TORMACFUR 100=Hole;command 163;command 162;",
                    "command 5003;answer TORDESB 100=Rough 101=2,22;objects"),
              AllOf(HasSubstr("\"Hole\""), HasSubstr("\"Rough\"")));
}

TEST(turning_commands, keep_what_was_typed_over_a_pick_and_a_new_start) {
  tdrive program;
  EXPECT_THAT(after(program, shoulder + "command 5003;answer TORDESB 100=R 101=2,22;" + only("R"),
                    "command 5003;set 103=3.5 117=0.33;press 501;click 0 0 right;read 103 117;press 1"),
              EndsWith("read 103 \"3.500\"\nread 117 \"0.330\"\n"));
  EXPECT_THAT(program.run(steps("command 5012;read 103;press 2")), HasSubstr("3.500"));
}

TEST(turning_tools, come_from_the_library_even_with_long_names) {
  const std::string name = "\"A DRILL WITH A VERY LONG NAME\"";
  tdrive program;
  EXPECT_THAT(after(program, "",
                    "command 5012;set 100=Hole;press 150;read 100;set 113=" + name +
                        ";press 110;set 120=44,45 126=900 127=0.07 128=4 129=2 133=7 134=50 135=118;press 1;"
                        "read 120 122;press 1;" +
                        only("Hole") + "command 5012;read 148 123;press 2"),
              AllOf(HasSubstr("read 100 0 disabled"), HasSubstr("44,45"), HasSubstr("\"900\""), HasSubstr(name),
                    HasSubstr("0.070")));
  EXPECT_THAT(program.run(steps("command 5015;press 190;press 6;press 2")), HasSubstr("LONG NAME"));
}

TEST(turning_tools, a_wrong_field_holds_the_library_at_its_tool) {
  EXPECT_THAT(after("", "command 5015;set 120=0,1;press 101;read 100 113;press 2"),
              AllOf(HasSubstr("error 256\nread 100 1"), HasSubstr("ROUGH C12")));
}

}  // namespace
}  // namespace kv::milling_scripts
