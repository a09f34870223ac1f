// What tells each wire-EDM machine with ISO programs from its neighbours, and what must never reach its control.
#include "post/wire/tests/dialect_cases.hpp"

namespace kv {
namespace {

TEST_P(wire_dialects, write_or_refuse) {
  const tdialect_case& c = GetParam();
  std::string machine = (c.machine < 10 ? "post_wedm_0" : "post_wedm_") + std::to_string(c.machine);
  tpost_result result =
      tpost_test{.machine = machine, .controls = c.controls}.run("sequence text=Matriz machine=wire\n" + c.records);
  ASSERT_EQ(result.error, c.error) << c.name;
  std::string text = c.error == 0 ? readable(result.program) : result.operation;
  EXPECT_NE(text.find(c.expected), std::string::npos) << c.name << ":\n" << c.expected << "\nis not in\n" << text;
}

INSTANTIATE_TEST_SUITE_P(
    a_die, wire_dialects,
    testing::ValuesIn(std::vector<tdialect_case>{
        {"G40 stands alone",
         18,
         {},
         die,
         "G92 X0. Y0.\nG41\nG01 X5. H1\nY8.\nG03 X3. Y10. I-2.\nG40\nG01 Y0.\nM58\nM30\n"},
        {"C096 and C097",
         3,
         {{124, "1"}, {132, "1"}},
         die,
         "( DIE );\nC096 ;\nG41 H000 ;\nG01 X5. Y0. ;\nC002 ;\nG41 H001 ;\nG01 X5. Y8. ;\nG03 X3. Y10. I-2. J0. ;\n"
         "C097 ;\nG40 H000 ;\nG01 X3. Y0. ;\nM02 ;\n"},
        {"FW has pumps instead", 3, {{124, "1"}, {130, "1"}}, die, "( DIE );\nC002 ;\nT84 T86 ;\nG41 H000 ;\n"},
        {"D behind G41",
         20,
         {},
         die,
         "G21 G90\n; DIE\nG92 X0. Y0.\nG41 G01 X5. D1 S7\nY8. S2\nG03 X3. Y10. I-2. J0.\nG40 G01 Y0.\nM02\n"},
        {"G95",
         25,
         {},
         die,
         "G21 G90\nG92 X0. Y0.\nG95 F4.\nG01 G41 X5. D1 S2\nY8.\nG03 X3. Y10. I-2. J0.\nG01 G40 Y0.\nM00\nM30\n"},
        {"S500",
         16,
         {{127, "1"}, {130, "1"}, {133, "1"}},
         die,
         "G21\nG90\nG92 x0. y0.\nS501 D0.155\nM25\nM26\nG01 G41 X5.\nY8.\nG03 X3. Y10. I-2.\nG01 G40 Y0.\nM00\nM30\n"},
        {"Alfa-A",
         5,
         {{121, "1"}, {125, "1"}},
         die,
         "%\nO0007( TEST )\n( 26/12/26 10:20:30 )\nG21 G90\nM15 P11\nG00 U0. V0.\nM15 P00\n/9 M31\n( DIE )\n"
         "G92 X0. Y0.\nM22\nM23\nD1 S2\nM85\nG41 G01 X5.\nY8.\nG03 X3. Y10. I-2. J0.\nG40 G01 Y0.\nM45\nM30\n%\n"},
        {"Alfa-i from G77",
         5,
         {{124, "1"}, {129, "1"}, {133, "1"}, {180, "9"}},
         die,
         "G77 P09 X0. Y0.\n( DIE )\nG92 X0. Y0. I30. J30.\nM85\n/M60\nM86\n"},
        {"thousandths",
         26,
         {{120, "1"}},
         die,
         "( DIE )\nG92 X0 Y0\nG41 G01 X5000 D01 F4000\nY8000\nG03 X3000 Y10000 I-2000 J0\nG40 G01 Y0\nM02\n%\n"},
        {"S of the way in",
         12,
         {},
         die,
         "G21 G90\n; DIE\nM15 P00\nG92 X0. Y0.\nM00 ; PASSAR O FIO\nS7\nM80 M82 M84\nM37\nG41 G01 X5. H1\nS2\nY8.\n"
         "G03 X3. Y10. I-2.\nG40 G01 Y0.\nM85 M83 M81\nM00 ; CORTAR O FIO\nM02\n%\n"},
        {"inches",
         13,
         {{130, "1"}, {124, "1"}},
         die,
         "G20 G90\n; DIE\nG92 X0. Y0.\nS2\nM00 ; PASSAR O FIO\nM80 M82 M84 M90\nM37\nH1=0.0061\nG41 G01 X0.1969 H1\n"
         "Y0.315\nG03 X0.1181 Y0.3937 I-0.0788\nG40 G01 Y0.\nM91 M85 M83 M81\n"},
        {"T codes",
         7,
         {{123, "1"}},
         die,
         "G90\nG92 X0. Y0.\n( DIE )\nC007\nT84\nG41\nG1 X5. H000\nC002\nY8. H001\nG3 X3. Y10. I-2. J0.\nG40\nG1 Y0.\n"
         "T85\nM2\n"},
        {"quotes", 4, {{130, "1"}, {121, "1"}}, die, "\"N2 G92 X0. Y0. ;\"\n\"CRT ( DIE );\"\n\"N3 T84 ;\"\n"},
        {"H000 at the exit", 4, {}, die, "G40\nG1 Y0. H000\nT85\nM2\n"},
        {"P and D",
         14,
         {{120, "1"}},
         die,
         "%\nG21\nG90 G92 X0. Y0. U0. V0.\nE0. A1\nE0. A2\nP2\nG1 G41 X5. D0\nY8. D1\nG3 X3. Y10. R2.\nG1 G40 Y0. D0\n"
         "M2\n%"},
        {"G200",
         10,
         {{122, "1"}, {123, "1"}},
         die,
         "%\nL7/TEST\nN1 ( 26/12/26.10:20:30 )\nN2 G90 G71\nN3 G92 X0. Y0.\nN4 G200 A5\nN5 ( DIE )\nN6 M80 M82 M84\n"
         "N7 M90\nN8 E7\nN9 G41 G01 X5. H1 F10.\nN10 E2\nN11 Y8.\nN12 G03 X3. Y10. R2.\nN13 G40 G01 Y0.\nN14 M91\n"
         "N15 M85 M83 M81\nN16 M21\nN17 M30\n%\n"},
        {"DWC 90",
         10,
         {{127, "1"}},
         die,
         "%\nN1 G90\nN2 G92 X0 Y0\nN3 M00\nN4 M80 M82 M84\nN5 M90\nN6 G41 G01 X5000 H1 F10000\n"},
        {"E0",
         15,
         {{125, "1"}, {126, "1"}},
         die,
         "( DIE )\nM00 ( PASSAR.O.FIO )\nE0\nM80 M82 M84\nM90\nG41 G01 X5. H1\nE2\nY8.\nG03 X3. Y10. I-2. J0.\n"
         "G40 G01 Y0.\nM91\nM85 M83 M81\nM30\n"},
        {"G500",
         11,
         {{126, "1"}, {129, "1"}},
         die,
         "G90\nG500 G54\nH010\nG0 X0. Y0.\nN1 ( DIE )\nM0 ( PASSAR O FIO )\nE7\nM17\nG41 G44 G1 X5. D1\nE2\nY8.\n"
         "G3 X3. Y10. I-2. J0.\nG40 G1 Y0.\nM18\nM30\n%\n"},
        {"the pass's offset",
         30,
         {},
         die,
         "T84 T86 G90 G92 X0.000 Y0.000 ;\nM00 ;\nM06 ;\nG01 X4.845 Y0.000 ;\nG01 X4.845 Y8.000 ;\n"
         "G03 X3.000 Y9.845 I-1.845 J0.000 ;\nG01 X3.000 Y0.000 ;\nT85 T87 M02 ;\n"},
        {"the typed offset",
         31,
         {{104, "1/4"}},
         die,
         "N0000 G92 X    0.0000 Y    0.0000 Z    0.0000\nN0001 G01 X    4.7500 Y    0.0000\n"
         "N0002 G01 X    4.7500 Y    8.0000\nN0003 G03 X    3.0000 Y    9.7500 I    3.0000 J    8.0000\n"}}));

// A wall along Y that leans by 2 degrees: 1.0476 mm over 30.
const std::string way_in = "line from=0,0 to=5,0" + lead + "line from=0,0 to=3.9524,0" + lead;
const std::string wall = "line from=5,0 to=5,8" + left + "line from=3.9524,0 to=3.9524,8" + left;
const std::string way_out = "line from=5,8 to=0,8" + lead + "line from=3.9524,8 to=0,8" + lead;
const std::string taper_start = operation + "pass operation=taper taper=2" + left + way_in + wall;
const std::string taper = taper_start + way_out + "end\n";
const std::string profiles = operation + "pass operation=two_profiles" + left + way_in + wall + way_out + "end\n";
const std::string edited =
    operation + "pass operation=taper taper_edited=yes" + left + way_in + wall + way_out + "end\n";
const std::string wall_with_stops =
    taper_start + "stop at=5,8\nstop at=3.9524,8\n" + way_out + "stop_after_cut at=0,8\nstop_after_cut at=0,8\nend\n";

INSTANTIATE_TEST_SUITE_P(
    inclined, wire_dialects,
    testing::ValuesIn(std::vector<tdialect_case>{
        {"U and V as ways", 18, {}, profiles, "G01 X5. U-1.048 V0.\nY8. U0. V0.\nG40\nX0. U1.048 V0.\n"},
        {"T one move later", 16, {}, taper, "G51 T0.\nG01 G41 X5.\nY8. T2.\nG50\nG40 X0.\n"},
        {"the taper lasts over a stop, not over the end",
         5,
         {},
         wall_with_stops,
         "G51 G41 G01 X5. T2.\nY8.\nM01\nG50 G40 X0. T0.\n"},
        {"the same without T0", 26, {}, wall_with_stops, "G41 G01 G51 X5. F4. T2.\nY8.\nM01\nG40 G50 X0.\n"},
        {"A against the angle", 12, {}, taper, "G41 G01 X5. H1 A-2.\nY8.\nG40 X0. A0.\n"},
        {"A reversed", 12, {{129, "1"}}, taper, "H1 A2.\n"},
        {"both planes", 13, {{128, "1"}}, profiles, "G41 G01 X5. H1 : G01 X3.952\nG01 Y8. : G01 Y8.\n"},
        {"A behind the way in", 7, {{104, "5"}}, taper, "G1 X5. G51 A0. H000\nY8. A2. H001\nG40\nX0. G50 A0.\n"},
        {"heights", 7, {{104, "5"}}, taper, "G92 X0. Y0.\n(-------------------------)\nHB=5.000\nHC=35.000\n"},
        {"U and V", 7, {}, edited, "G74\nT84\nG41\nG1 X5. U-1.048 V0. H000\nY8. H001\nG40\nX0. U0.\nT85\nG75\n"},
        {"two parts",
         7,
         {},
         profiles,
         "G141\nG1 X5. : G1 X3.952 Y0. H000\nG1 Y8. : G1 Y8. H001\nG1 X0.3 : G1 X0.3 H000\nG140\nG1 X0.\n"},
        {"mark 11 has none", 4, {{131, "1"}}, profiles, "G1 X5. U-1.048 V0. H000\n"},
        {"mark 20 has", 4, {}, edited, "TP 0.\nTN 30.\nT84\nG141\nG1 X5. : G1 X3.952 Y0. H000\n"},
        {"a short last line",
         7,
         {},
         operation + "pass operation=two_profiles" + left + wall + "line from=5,8 to=4.8,8" + lead +
             "line from=3.9524,8 to=4.8,8" + lead + "end",
         "G1 X4.9 : G1 X4.9"},
        {"a register for the slope",
         14,
         {{120, "1"}},
         taper,
         "G1 G41 X5. D0 A0\n/E0.035 A1\nY8. D1 A1\nG40 X0. D0 A0\n"},
        {"the planes of the guides",
         14,
         {{120, "1"}, {110, "50"}, {111, "10"}, {112, "15"}},
         operation + "pass operation=two_profiles\nline to=5,0\nline to=8,0\nend",
         "G34 X3.5 U6. V0.\n"},
        {"A from the contours", 15, {}, taper, "G41 G01 X5. H1\nY8. A-2.\nG40 X0. A0.\n"},
        {"the position behind two parts",
         10,
         {{128, "1"}},
         profiles + plain + "line from=0,0 to=1,0" + lead + "end",
         "G40 G01 x0. y8. : G01 x0. y8.\nN16 M91\nN17 M85 M83 M81\nN18 M00 ( CORTAR.O.FIO )\nN19 G00 X0. Y0.\n"},
        {"a taper ends before a straight cut",
         11,
         {{130, "1"}},
         taper_start + "end\n" + plain + "line from=20,0 to=21,0" + lead + "end",
         "M17\nG50 G1 X21. T0.\n"},
        {"a move between two programs",
         30,
         {},
         profiles + "position at=20,0",
         "G01 X0.000 Y8.000 ;\nM00 ;\nG00 X20.000 Y0.000 ;\nM00 ;\nT85 T87 M02 ;\nT84 T86"},
        {"and in the second",
         30,
         {},
         profiles + "position at=20,0",
         "G01 X3.797 Y8.000 ;\nG01 X0.000 Y8.000 ;\nM00 ;\nG00 X20.000"},
        {"wear",
         3,
         {{123, "1"}},
         operation + "pass operation=profile technology_name=\"TAPERF 50\"" + left + "line to=5,0" + left +
             "line from=5,0 to=9,0" + left + "line from=9,0 to=12,0" + lead + "end",
         "G52 A0.095 G01 X5. Y0. ;\n"}}));

std::string operations(int count) {
  std::string text;
  for (int i = 1; i <= count; ++i) {
    std::string number = std::to_string(i);
    text.append("operation text=Op")
        .append(number)
        .append("\npass offset=0.")
        .append(number)
        .append("\nline to=5,0\nend\n");
  }
  return text;
}

std::string small_steps() {
  std::string text = plain;
  for (int i = 1; i <= 2; ++i)
    text.append("line from=")
        .append(std::to_string(i - 1))
        .append(",0 to=")
        .append(std::to_string(i))
        .append(",0.000")
        .append(std::to_string(4 * i))
        .append(lead);
  return text + "end";
}

const std::string line = "line from=0,0 to=5,0" + lead + "end\n",
                  far_line = plain + "line from=9,9 to=12,9" + lead + "end\n";
const std::string links = plain + line + "cut_links\n" + far_line,
                  first_link = "reference at=0,0\ncut_links\n" + far_line;
const std::string arc_first = "reference at=0,0\n" + plain + "arc centre=5,0 start=90 end=0 radius=-2" + lead + "end";
const std::string held =
    first_pass + "line to=5,0" + left + "line from=5,0 to=6,0 technology=2\nline from=6,0 to=9,0" + left + "end";
const std::string own_offset = operation + "pass side=left offset=1\n";

INSTANTIATE_TEST_SUITE_P(
    traps, wire_dialects,
    testing::ValuesIn(std::vector<tdialect_case>{
        {"a wire that stays in is threaded once", 25, {}, "keep_wire\n" + plain + line, "G95 F4.\nM00\nG01 G40 X5.\n"},
        {"but not here", 31, {}, "reference at=0,0\nkeep_wire\n" + plain + line, "Z    0.0000\nN0001 G01"},
        {"an arc opens", 26, {}, arc_first, "G40 G00 X5. Y2.\n( DIE )\nM00 ( PASSAR O FIO )\nG02 X7. Y0."},
        {"an arc opens", 30, {}, arc_first, "G00 X5.000 Y2.000 ;\nM00 ;\nM06 ;\nG02 X7.000"},
        {"an arc opens", 31, {}, arc_first, "N0001 G00 X    5.0000 Y    2.0000\nN0002 G02"},
        {"a first arc has its code",
         20,
         {},
         plain + "arc centre=5,0 start=90 end=0 radius=-2" + lead + "end",
         "G40 G02 X7."},
        {"a gap in the table",
         20,
         {{120, "1"}},
         first_pass + "line to=5,0 side=left register=3 offset=0.2\nend",
         "D02=0.000    \nD03=0.200    \n"},
        {"a table for each technology",
         3,
         {{121, "1"}, {127, "1"}, {134, "1"}},
         operations(8),
         "M<8> ;\nH000=0.0000 ;\nH001=0.8000 ;\n"},
        {"small steps add up", 10, {{129, "1"}}, small_steps(), "X2. Y0.0008\n"},
        {"small steps add up", 11, {{128, "1"}}, small_steps(), "X2. Y0.0008\n"},
        {"a link cuts", 12, {}, links, "G01 X5.\nG01 X9. Y9. S2\n"},
        {"from the reference", 12, {{125, "1"}}, first_link, "G92 X0. Y0.\nM80 M82 M84\nM37\nG40 G01 X9. Y9. S2\n"},
        {"from the reference", 15, {{123, "1"}}, first_link, "M80 M82 M84\nM90\nG40 G01 X9. Y9.\n"},
        {"behind a move of Z",
         11,
         {},
         plain + line + "move_z value=2\ncut_links\n" + far_line,
         "G90\nM17\nG1 X9. Y9.\n"},
        {"upright at 0, 0", 12, {{122, "1"}}, "return\n" + far_line, "G28 P0\nG92 X0. Y0.\nG40 G00 X9. Y9.\n"},
        {"a move without offset", 16, {{129, "1"}}, held, "D15\nX6.\nD1\nX9.\n"},
        {"a move without offset", 5, {}, held, "G10 P15 R0.\nD15\nX6.\nD1\nX9.\n"},
        {"a stop that goes on",
         5,
         {{135, "1"}},
         operation + "pass technology_name=\"CJ,1.5,2,M45\"\nline to=5,0" + lead + "stop\nend",
         "M45\nM69 P15000 B2\n"},
        {"the rotary axis",
         20,
         {},
         "reference\nturn angle=90\n" + plain + line,
         "; DIE\nM00 ; CORTAR O FIO\nG00 A90.\nG92"},
        {"the last move", 30, {}, own_offset + "line to=5,0" + left + "end", "G01 X5.000 Y1.000 ;\n"},
        {"an arc from the crossing",
         30,
         {},
         own_offset + "line from=0,0 to=5,0" + left + "arc centre=0,0 start=0 end=90 radius=5" + left + "end",
         "G01 X3.873 Y1.000 ;\nG03 X0.000 Y4.000 I-3.873 J-1.000 ;\n"},
        {"the nearer of two crossings",
         30,
         {},
         own_offset + "line from=-5,0 to=5,0" + left + "arc centre=0,0 start=0 end=180 radius=5" + left + "end",
         "G01 X3.873 Y1.000 ;\n"},
        {"a stop in an outer corner",
         30,
         {},
         own_offset + "line to=5,0" + left + "stop at=5,0\nline from=5,0 to=5,-5" + left + "end",
         "G01 X5.000 Y1.000 ;\nM00 ;\nG02 X6.000 Y0.000 I0.000 J-1.000 ;\nG01 X6.000 Y-5.000 ;\n"},
        {"and in an inner one",
         31,
         {{104, "1"}},
         plain + "line to=5,0" + left + "stop at=5,0\nline from=5,0 to=5,5" + left + "end",
         "X    4.0000 Y    1.0000\nN0002 M01\nN0003 G01 X    4.0000 Y    5.0000\n"}}));

INSTANTIATE_TEST_SUITE_P(
    refusals, wire_dialects,
    testing::ValuesIn(std::vector<tdialect_case>{
        {"a ninth technology", 3, {{121, "1"}, {127, "1"}, {134, "1"}}, operations(9), "Op9", 334},
        {"a corner without room",
         30,
         {},
         own_offset + "line to=5,0" + left + "line from=5,0 to=5,0.5" + left + "end",
         "X5.000 Y0.000",
         364},
        {"no offset", 30, {}, operation + "pass side=left\n" + line, "Die", 279},
        {"no number", 31, {{104, ""}}, die, "", 262},
        {"two axes only", 31, {}, taper, "Die", 398},
        {"G77", 5, {{180, "32"}}, die, "", 256},
        {"two values", 5, {}, die + first_pass + "line to=5,0 side=left register=1 offset=0.2\nend", "Die D 1", 324},
        {"fifteen registers", 16, {}, plain + "line to=5,0 side=left register=16\nend", "Die D16", 325},
        {"the held register", 12, {}, held, "Die H255", 325},
        {"no register 100", 15, {}, plain + "line to=5,0 side=left register=100\nend", "Die H100", 325},
        {"no Z", 26, {}, "move_z value=1\n" + die, "", 378},
        {"nine conditions", 14, {}, plain + "line to=5,0 technology=12\nend", "Die P12", 334},
        {"compensation with U and V", 14, {}, profiles, "Die", 273},
        {"both ways to incline", 14, {}, taper + profiles, "Die", 388},
        {"no height", 14, {{112, "1+1"}}, die, "", 256},
        {"equal heights", 7, {}, "pass operation=taper" + left + wall + "end", "", 330},
        {"a wall that twists",
         10,
         {},
         operation + "pass operation=taper\nline to=5,0" + left + "line to=5,1" + left + "end",
         "Die",
         400},
        {"a wall without compensation",
         11,
         {},
         operation + "pass operation=taper\nline to=5,0\nline to=5,0\nend",
         "Die",
         409}}));

}  // namespace
}  // namespace kv
