// Which contours get a start hole, and what the drilling machines write for them.
#include "post/tests/support/post_program.hpp"

#include <algorithm>
#include <sstream>

namespace kv {
namespace {

std::string job(std::string_view records) { return std::string("sequence text=x machine=wire\n").append(records); }

std::string contour(std::string_view start, std::string_view pass = "number=1") {
  return std::string("pass ")
      .append(pass)
      .append("\nline from=")
      .append(start)
      .append(" to=90,90\nline from=90,90 to=95,90\nend\n");
}

std::string inclined(std::string_view start, std::string_view second_start) {
  return std::string("pass operation=two_profiles number=1\nline from=")
      .append(start)
      .append(" to=9,9\nline from=")
      .append(second_start)
      .append(" to=8,8\nline from=9,9 to=9,0\nline from=8,8 to=8,0\nend\n");
}

// The places that post_drill_02 goes to.
std::string holes(const std::string& records, const tcontrol_values& controls = {}) {
  const tpost_result result = tpost_test{.machine = "post_drill_02", .controls = controls}.run(job(records));
  EXPECT_EQ(result.error, 0);
  std::istringstream lines(readable(result.program));
  std::string places;
  for (std::string line; std::getline(lines, line);)
    if (line.starts_with('X')) places += line + ";";
  return places;
}

std::string engraved(const std::string& records, const std::string& pitch) {
  return holes(records, {{121, "1"}, {110, pitch}});
}

TEST(start_holes, are_drilled_where_the_wire_is_threaded) {
  const std::string at_1 = "X1.000 Y1.000;", at_2 = "X2.000 Y2.000;";
  const std::pair<std::string, std::string> cases[] = {
      {contour("1,1") + contour("2,2"), at_1 + at_2},
      {"keep_wire\n" + contour("1,1") + "cut_links\n" + contour("3,3") + "cut_wire\n" + contour("2,2"), at_2},
      {contour("1,1", "number=2") + contour("3,3", "number=1 detached=yes") + contour("2,2"), at_2},
      {"line from=1,1 to=5,5\nend\n" + contour("2,2"), at_2},
      {"pass number=1\narc centre=0,0 start=0 end=90 radius=5\nline from=0,5 to=0,9\nend\n" + contour("2,2"), at_2},
      {inclined("1,1", "1.0004,1") + inclined("3,3", "3,3.0006") + contour("2,2"), at_1 + at_2},
      {contour("1,1") + contour("1.07,1.07") + contour("1.1,1") + contour("1,1"), at_1 + "X1.100 Y1.000;"},
      {contour("0.47,-0.47") + contour("0.53,-0.53"), "X0.470 Y-0.470;"},
      {"pass number=1 detached=yes\nline from=1,1 to=5,5\npass number=1\nline from=5,5 to=1,1\nend\n" + contour("2,2"),
       at_2},
      {"keep_wire\nunattended\n" + contour("1,1") + "cut_wire\nphase\n" + contour("1,1") + "cut_wire\n" +
           contour("2,2"),
       at_2},
  };
  for (const auto& [records, expected] : cases) EXPECT_EQ(holes(records), expected) << records;
}

TEST(start_holes, are_drilled_once_however_many_they_are) {
  constexpr int count = 10'100;
  std::vector<telement> records = read_job(job("pass number=1"));
  const telement end = read_job(job("end")).back();
  for (int i = 0; i < 2 * count; ++i) {
    const tpoint start{i % count / 100 * 0.3, i % 100 * 0.3};
    records.insert(records.end(), {segment_element({start, {99, 99}, 0}), end});
  }
  const std::string program = tpost_test{.machine = "post_drill_04"}.run(records).program;
  EXPECT_EQ(std::ranges::count(program, '\n'), count);
  EXPECT_TRUE(program.ends_with("wpt\tF10100\t30.000\t29.700\t1.000\r\n"));
}

TEST(start_holes, in_the_words_of_each_machine) {
  const std::string three = "operation text=\"Furo guia\"\n" + contour("12.5,3") + contour("20,3") +
                            "operation text=\"Die 2\"\n" + contour("-0.0001,-7.25");
  const struct {
    tpost_test test;
    std::string records, program;
  } cases[] = {
      {{"post_drill_01", {{110, "32.5"}, {117, "12000"}}},
       three,
       "G201 \r\nG90 X0.000 Y0.000 R0.000 \r\nG230 E10 \r\n"
       "G231 H32.500 C0.200 B3.000 K0.000 R10.000 P1 I0.000 J0.000 F12000 Q0 A0.000 S0\r\n"
       "X12.500 Y3.000 Z0.000 W0.000 A0.000 B0.000 \r\nX20.000 Y3.000 Z0.000 W0.000 A0.000 B0.000 \r\n"
       "X0.000 Y-7.250 Z0.000 W0.000 A0.000 B0.000 \r\nM02 "},
      {{"post_drill_01"}, "", "M02 "},
      {{"post_drill_02"}, contour("12.5,3"), "G90 G00 \r\nX12.500 Y3.000 \r\nM10 \r\nM02 "},
      {{"post_drill_02", {{123, "1"}}}, contour("12.5,3"), "G90 G00 \r\nX12.500 Y3.000 \r\nM00 \r\nM02 "},
      {{"post_drill_02"}, inclined("1,1", "2,2"), "G90 G00 \r\nM02 "},
      {{"post_drill_03", {}, "12", "Part (a)"},
       three,
       "O0012( PART <A> )\r\n( 26/12/26 10:20:30 )\r\nG21 G90 G54 \r\nE1 \r\nG00 X12.5 Y3 \r\nW0 \r\nM85 \r\n"
       "G81 X12.5 Y3 Z-10 \r\nX20 \r\nX0 Y-7.25 \r\nG00 W100 \r\nM30 \r\n"},
      {{"post_drill_03", {{121, "1"}, {110, "-5/2"}, {111, "31"}, {112, "1.5"}, {113, "80"}}, "", ""},
       contour("0,1") + contour("0.0004,2") + contour("0.0008,3"),
       "O0000\r\n( 26/12/26 10:20:30 )\r\nG21 G90 G54 \r\nE31 \r\nG00 X0 Y1 \r\nW1.5 \r\nM85 \r\n"
       "G83 X0 Y1 Z-2.5 \r\nY2 \r\nX0.001 Y3 \r\nG00 W80 \r\nM30 \r\n"},
      {{"post_drill_03"}, inclined("1,1", "2,2"), "G00 W100 \r\nM30 \r\n"},
      {{"post_drill_04", {{121, "1"}}},
       three,
       "wpt\tFuro_guia\t12.500\t3.000\t1.000\r\nwpt\tFuro_guia\t20.000\t3.000\t1.000\r\n"
       "wpt\tDie_2\t0.000\t-7.250\t1.000\r\n"},
      {{"post_drill_04", {{121, "1"}}},
       "operation text=\"a\tb\"\n" + contour("1,2"),
       "wpt\ta_b\t1.000\t2.000\t1.000\r\n"},
  };
  for (const auto& [test, records, program] : cases) {
    const tpost_result result = test.run(job(records));
    EXPECT_EQ(result.error, 0);
    EXPECT_EQ(result.program, program) << test.machine;
  }
}

TEST(start_holes, come_from_wire_sequences_only) {
  EXPECT_EQ(tpost_test{.machine = "post_drill_01"}.run("sequence text=mill").error, fault::other_machine_kind);
}

TEST(engraving, spreads_holes_evenly_from_corner_to_corner) {
  const std::pair<std::string, std::string> cases[] = {
      // The corner is drilled once; the ways in and out and later passes get nothing.
      {"line from=0,9 to=0,0 lead=yes\nline from=0,0 to=6,0\nline from=6,0 to=6,2\npass number=2\nline from=6,2 to=0,0",
       "X0.000 Y0.000;X2.000 Y0.000;X4.000 Y0.000;X6.000 Y0.000;X6.000 Y1.000;X6.000 Y2.000;"},
      {"line from=2,-3.14159265 to=2,0\narc centre=0,0 start=0 end=90 radius=2",
       "X2.000 Y-3.142;X2.000 Y-1.571;X2.000 Y0.000;X1.414 Y1.414;X0.000 Y2.000;"},
      // A turn of 20 degrees is no corner yet: 1 + 4.5 mm in three steps.
      {"line from=-1,0 to=0,0\nline from=0,0 to=4.228616793536588,1.539090644965509",
       "X-1.000 Y0.000;X0.783 Y0.285;X2.506 Y0.912;X4.229 Y1.539;"},
      // Moves shorter than the way to the next hole.
      {"line from=0,0 to=0.5,0\nline from=0.5,0 to=1,0\nline from=1,0 to=1.5,0\nline from=1.5,0 to=2,0",
       "X0.000 Y0.000;X1.000 Y0.000;X2.000 Y0.000;"},
  };
  for (const auto& [moves, expected] : cases)
    EXPECT_EQ(engraved("pass number=1\n" + moves + "\nend", "3"), expected) << moves;
  EXPECT_EQ(engraved(inclined("1,1", "1,1"), "3"), "");
  EXPECT_EQ(engraved("pass number=1\nline from=0,0 to=0.1,0\nend", "1"), "X0.000 Y0.000;X0.050 Y0.000;X0.100 Y0.000;");
}

TEST(engraving, loses_no_move_of_a_long_chain) {
  std::vector<telement> records = read_job(job("pass number=1"));
  for (int i = 0; i < 12'000; ++i) records.push_back(segment_element({{i * 0.01, 0}, {(i + 1) * 0.01, 0}, 0}));
  records.push_back(read_job(job("end")).back());
  const tpost_test test{.machine = "post_drill_02", .controls = {{121, "1"}, {110, "100"}}};
  EXPECT_EQ(readable(test.run(records).program),
            "G90 G00\nX0.000 Y0.000\nM10\nX40.000 Y0.000\nM10\nX80.000 Y0.000\nM10\nX120.000 Y0.000\nM10\nM02\n");
}

TEST(engraving, refuses_a_pitch_that_would_never_end) {
  for (const char* pitch : {"0", "-1", "0.0001"}) {
    const tpost_test test{.machine = "post_drill_02", .controls = {{121, "1"}, {110, pitch}}};
    EXPECT_EQ(test.run(job(contour("0,0"))).error, fault::value_out_of_range) << pitch;
  }
  EXPECT_EQ(holes(contour("1,1"), {{110, "0"}}), "X1.000 Y1.000;") << "start holes need none";
}

}  // namespace
}  // namespace kv
