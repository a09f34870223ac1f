// The flame cutter, the spot welder and the profile grinder's table.
#include "post/contour/tests/blocks.hpp"

#include <cstdlib>
#include <sstream>

namespace kv::blocks {
namespace {

TEST(flame_cutter, writes_steps_and_function_codes) {
  const std::string half = "arc centre=10,0 start=180 end=360 radius=10";
  expect_blocks({
      {"post_cut_01", {}, "line to=12.34,-5\nline to=14.8,-5", "|%%%%%|0|30|7|+123-50|+25+|8|38|0|%%%%%"},
      {"post_cut_01", {}, "reference at=-1,2\n" + half, "|0|5|+10-20|6|30|7|+200++100++|8|"},
      {"post_cut_01", {}, "line to=0.4,0\nline to=0.8,0\nline to=1.2,0.1\nline to=2,0", "|7|+12+1|8|"},
      {"post_cut_01", {{120, "1"}}, half, "|7|+29-71|+71-29|+71+29|+29+71|8|"},
      {"post_cut_01", {{120, "1"}}, "arc centre=1.5,0 start=180 end=0 radius=-1.5", "|7|+30+|8|"},
  });
}

TEST(flame_cutter, cuts_each_arc_round_its_own_centre) {
  const std::string short_line = "line to=10,0\nline from=10,0 to=10.9,0\n",
                    quarter = "arc centre=10.9,5 start=-90 end=0 radius=5", disc = "arc centre=0,0 start=0 radius=20";
  expect_blocks({
      // A move that was held back comes first.
      {"post_cut_01", {}, short_line + quarter, "|7|+100+|+9+|+50+50++50+|8|"},
      {"post_cut_01", {{120, "1"}}, short_line + quarter, "|7|+100+|+9+|+35+15|+15+35|8|"},
      // Nearly a whole turn; where both ends lie in one step, as two halves.
      {"post_cut_01", {}, disc + " end=358", "|7|+-7-200++|8|"},
      {"post_cut_01", {}, disc + " end=359.9", "|7|-400+-200++|+400++200++|8|"},
      {"post_cut_01", {}, disc + " end=360\nline from=20,0 to=30,0", "|7|+100+|8|"},
      // Arcs too short for one of their own add up to lines.
      {"post_cut_01",
       {},
       "arc centre=0,0.5 start=-90 end=0 radius=0.5\narc centre=1,0.5 start=180 end=90 radius=-0.5",
       "|7|+10+10|8|"},
  });
  const std::string chords = run("post_cut_01", disc + " end=358", {{120, "1"}}).program;
  EXPECT_GT(std::ranges::count(chords, '\n'), 15);
}

TEST(flame_cutter, never_drifts) {
  const tpost_result result = run("post_cut_01", creeping_lines());
  long x = 0, y = 0;
  std::istringstream lines(result.program);
  for (std::string line; std::getline(lines, line);) {
    if (line[0] != '+' && line[0] != '-') continue;
    x += std::atol(line.c_str());
    y += std::atol(line.c_str() + line.find_first_of("+-", 1));
  }
  EXPECT_EQ(x, 12344);
  EXPECT_EQ(y, -404);
}

TEST(flame_cutter, reports_a_comment_as_no_operation) {
  const std::string job = "line to=9,0\nend\ncomment text=a\nnote text=remark";
  const std::string report = run("post_cut_01", job).report;
  EXPECT_TRUE(report.ends_with("remark\r\n"));
  EXPECT_EQ(report.substr(report.find(": op")).find(": a\r"), std::string::npos);
  EXPECT_NE(report.find(": 1\r\n"), std::string::npos);
}

TEST(spot_welder, welds_at_the_ends_of_lines) {
  const std::string moves =
      "line from=-3,0 lead=yes\nline to=12.5,3\narc centre=12.5,5 start=-90 end=90 radius=2\n"
      "line from=12.5,7 to=0.004,7\n";
  expect_blocks({
      {"post_weld_01",
       {},
       moves,
       "|N000 G25 N009 |N001 M09 |N002 G04.01.00|N003 P50 E1|N004 P50 F11 K1.|N005 G27 N003|N006 M19 |"
       "N007 P60 P60 F01 K2.|N008 G25 N P60|N009 G92 x0. y0. |N010 G00.90 X0. Y0. |N011 M18 |N012 P60 K12.|"
       "N013 G25 N001|N014 G00 X12.5 Y3. |N015 G25 N001|N016 X0. Y7. |N017 G25 N001|N018 M30 |"},
      {"post_weld_01", {}, "reference at=1,2\nreturn\n" + moves, "|N018 X1. Y2. |N019 M30 |"},
  });
  EXPECT_EQ(run("post_weld_01", "auxiliary").error, 380);
}

TEST(profile_grinder, writes_a_table) {
  const std::string moves =
      "position at=7,7\narc centre=0,2 start=180 end=270 radius=2\nline to=10,-0.0001 side=left\n"
      "line from=10,0 to=10,-2.5\nposition at=1,2";
  expect_blocks({
      {"post_grind_09",
       {},
       moves,
       "|BEGIN test.TAB|#STRUCTBEGIN|NAME = Sts|  TYPE = N|  WIDTH = 1|  DEC = 0|"
       "    DIA-ENGLISH = Concluido: 0=Nao 1=Sim|NAME = SobMetal|"},
      {"post_grind_09",
       {{121, "1"}, {150, "0.05"}},
       moves,
       "|#STRUCTEND|"
       "NR      Sts SobMetal Correcao Z1     Z2     Tipo X           Y           CX          CY          Raio        "
       "TipMov Blocos|"
       "0       0   0.05     0        1      20     1    -2          2                                   0           0 "
       "     4     |"
       "1                                                0           0           0           2           2           1 "
       "     |"
       "2                                                10          0                                   0           2 "
       "     |"
       "3                                                10          -2.5                                0           3 "
       "     |"
       "4       L 1           2           |[END]|"},
  });
  EXPECT_TRUE(run("post_grind_09", moves).program.starts_with("BEGIN"));
}

TEST(profile_grinder, counts_its_rows_beyond_four_digits) {
  std::vector<telement> records = read_job(operation("post_grind_09", "line to=5,0"));
  const telement line = records[records.size() - 2];
  records.insert(records.end() - 1, 9999, line);
  const std::string table = tpost_test{.machine = "post_grind_09"}.run(records).program;
  EXPECT_NE(table.find(" 10000 \r\n1   "), std::string::npos);
  EXPECT_NE(table.find("\r\n10000   "), std::string::npos);
}

}  // namespace
}  // namespace kv::blocks
