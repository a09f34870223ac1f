// What the whole programs of all_cuts_test.cpp don't reach: limits, roundings, odd sequences and refusals.
#include "post/wire/tests/dialect_cases.hpp"

namespace kv {
namespace {

const std::string one_line = plain + "line from=0,0 to=5,0" + lead + "end\n";
const std::string own_offset = operation + "pass side=left offset=1\n";
const std::string two_profiles = operation + "pass operation=two_profiles" + left;
const std::string leaning_end = two_profiles + "line to=5,0" + left + "line to=6,0" + left + "end\n";
const std::string inclined = "pass operation=taper taper=2" + left;
const std::string wall = "line from=5,0 to=5,8" + left + "line from=3.9524,0 to=3.9524,8" + left;
const std::string arc_behind_exit =
    plain + "line to=5,0 feed=9999 lead=yes\npass number=2\narc centre=5,2 start=-90 end=0 radius=2" + lead + "end";

std::string repeated(const std::string& records, int count) {
  std::string text;
  while (count-- > 0) text += records;
  return text;
}

INSTANTIATE_TEST_SUITE_P(
    rare, wire_dialects,
    testing::ValuesIn(std::vector<tdialect_case>{
        {"the centre counts from the start that the control was told",
         12,
         {},
         "reference at=1.2344,0\n" + plain + "line from=1.2344,0 to=1.2344,5" + lead +
             "arc centre=5.0008,5 start=180 end=90 radius=-3.7664" + lead + "end",
         "G02 X5.001 Y8.766 I3.767\n"},
        {"a step as long as the limit",
         11,
         {{128, "1"}},
         plain + "line from=0,0.6992 to=1,0.6992" + lead + "line from=1,0.6992 to=2,0.6997" + lead + "end",
         "X2. Y0.6997\n"},
        {"S1 of a link before any pass", 5, {{125, "1"}}, "cut_links\nposition at=5,5\n", "G40 G01 X5. Y5. S1\n"},
        {"upright before a straight cut",
         26,
         {},
         leaning_end + "keep_wire\n" + plain + "line from=5,0 to=9,0" + lead + "end",
         "( DIE )\nG00 U0.\nG40 G01 X9. F4.\n"},
        {"an arc behind an exit is threaded", 16, {}, arc_behind_exit, "G00 G40 X5.\nM00\nG03 X7. Y2. J2.\n"},
        {"not here", 31, {}, arc_behind_exit, "N0001 M01\nN0002 G01 X    5.0000 Y    0.0000\nN0003 G03"},
        {"a wire that is in gets the machining on",
         12,
         {{125, "1"}},
         "reference at=0,0\n" + one_line,
         "G92 X0. Y0.\nS2\nM80 M82 M84\nM37\nG40 G01 X5.\n"},
        {"a link behind a stop switches it on again",
         13,
         {},
         "cut_links\n" + plain + "line to=5,0" + lead + "stop_after_cut\nend\nposition at=9,9",
         "M91 M85 M83 M81\nM01\nM80 M82 M84 M90\nM37\nG01 X9. Y9. S2\n"},
        {"the angle of a last wall is its own",
         11,
         {{130, "1"}},
         operation + inclined + "line to=5,0" + lead + "line to=3.9524,0" + lead + wall + "end",
         "G41 G51 G1 X5. D1 T2.\nY8.\nM18\n"},
        {"two stops", 11, {}, plain + "line to=5,0" + lead + "stop\nstop\nend", "X5. M0\nM0\nM18\n"},
        {"a line too short",
         11,
         {},
         plain + "line to=5,0" + lead + "line from=5,0 to=5.0004,0 dwell=1\nend",
         "X5.\nM18\n"},
        {"block 10000", 12, {{123, "1"}}, plain + repeated("stop\n", 10000), "N9999 M01\nN10000 M01\n"},
        {"block 10000", 31, {}, plain + repeated("stop\n", 10001), "N9999 M01\nN10000 M01\n"},
        {"operation 10000", 11, {{129, "1"}}, repeated("line to=5,0\nend\n", 9999) + one_line, "N1 ( DIE )\n"},
        {"an inner corner too flat to cross",
         30,
         {},
         own_offset + "line to=5,0" + left + "line from=5,0 to=5.0001,0.0000002" + left + "end",
         "G01 X5.000 Y1.000 ;\nG01 X4.998 Y1.000 ;\n"},
        {"a twin arc that the control would take for a circle",
         30,
         {},
         operation + "pass operation=two_profiles\nline to=5,0\narc centre=0,1 start=-90 end=-89.9 radius=1\nend",
         "M06 ;\nG01 X0.002 Y0.000 ;\n"}}));

INSTANTIATE_TEST_SUITE_P(
    rare_refusals, wire_dialects,
    testing::ValuesIn(std::vector<tdialect_case>{
        {"a move between two inner corners is used up",
         31,
         {{104, "1"}},
         plain + "line to=5,0" + left + "line from=5,0 to=5,1.5" + left + "line from=5,1.5 to=0,1.5" + left + "end",
         "X5.000 Y1.500",
         364},
        {"an arc smaller than the offset",
         30,
         {},
         own_offset + "line to=5,0" + left + "arc centre=5,0.5 start=-90 end=0 radius=0.5" + left + "end",
         "X5.000 Y0.000",
         364},
        {"a joint in one program only",
         30,
         {},
         two_profiles + repeated("line to=5,0" + left, 2) + "line from=5,0 to=5,-5" + left + "line from=5,0 to=9,0" +
             left + "end",
         "Die",
         364},
        {"the upper guide alone", 11, {}, operation + inclined + wall + "end", "Die", 400},
        {"equal heights", 11, {}, inclined + repeated("line to=5,0" + left, 2) + "end", "", 330},
        {"two values", 13, {}, die + first_pass + "line to=5,0 side=left register=1 offset=0.2\nend", "Die H01", 324},
        {"two values", 11, {}, die + first_pass + "line to=5,0 side=left register=1 offset=0.2\nend", "Die D 1", 324},
        {"fifteen registers", 26, {}, first_pass + "line to=5,0 side=left register=16\nend", "Die D16", 325},
        {"no clearance", 12, {}, "clearance value=1\n" + die, "", 462},
        {"no clearance", 11, {}, "clearance value=1\n" + die, "", 462},
        {"no auxiliary function", 31, {}, "auxiliary\n" + die, "", 380}}));

TEST(wire_programs, of_a_sequence_without_moves) {
  constexpr std::pair<std::string_view, std::string_view> programs[] = {
      {"post_wedm_12", "M02\n%\n"},
      {"post_wedm_16", "G21\nG90\nM30\n"},
      {"post_wedm_05", "M30\n%\n"},
      {"post_wedm_11", "%\nO0007 ( TEST )\n( 26/12/26 10:20:30 )\nG90\nG500 G54\nH010\nG0 X0. Y0.\nM30\n%\n"},
      {"post_wedm_26", "%\nO0007( TEST )\n( 26/12/26 10:20:30 )\nG21 G90\nM02\n%\n"},
      {"post_wedm_30", "T84 T86 G90 G92 X0.000 Y0.000 ;\nT85 T87 M02 ;\n"}};
  for (auto [machine, program] : programs)
    EXPECT_EQ(readable(tpost_test{.machine = machine}.run("sequence text=Matriz machine=wire").program), program);
}

}  // namespace
}  // namespace kv
