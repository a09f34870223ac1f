// Lasers: the part, and its places on the sheet.
#include "common/geometry/foundations.hpp"
#include "common/text/numbers.hpp"
#include "post/contour/tests/blocks.hpp"

#include <sstream>
#include <tuple>

namespace kv::blocks {
namespace {

const std::string part =
    "line from=-5,5 to=-2,2 feed=50 lead=yes\n"
    "arc centre=0,2 start=180 end=270 radius=2 side=left feed=50 lead=yes\n"
    "line to=10,0 side=left feed=80\nline from=10,0 to=12,2 side=left lead=yes\n"
    "line from=12,2 to=12,5 lead=yes\n";

TEST(laser_with_subprogram, writes_its_blocks) {
  expect_blocks({
      {"post_laser_01",
       {{110, "4.6"}, {140, "1"}, {141, "2"}, {142, "10"}, {143, "20"}, {146, "1"}, {147, "1"}},
       part,
       "|%|O0007|( TEST )|( 26/12/26 10:20:30 )|( MATERIAL ACO )|(ESPESSURA 5 MM)|(QTD.PECAS 1X1)|"
       "(DESLOCAMENTO Z SENT NOR/POSI NOR)|G90 G92 X1. Y2. |G64 |M20 |GOTO 1|N1 |G52 X10. Y20. |M98 P8 |G52 X0. Y0. |"
       "M21 |G64 |G0 |G91 G28 Z0. |G28 X0. Y0. |M30 |O0008|( OP )|G0 G90 X-5. Y5. |M32 |M98 P8050|M98 P8053|M22 |"
       "G1 G41 D4 X-2. Y2. |G3 X0. Y0. I2. J0. |M23 |G4 X0.5 |M22 |G1 X10. |G40 |M9 |M23 |M31 |G0 G91 Z2. |G90 |M99 "
       "|%|"},
      {"post_laser_01",
       {{121, "1"}, {110, "12"}},
       part,
       "|M98 P7120|M98 P7123|M22 |G1 G41 D4 X-2. Y2. F50 |G3 X0. Y0. I2. J0. |G1 X10. F80 |G40 |"},
      {"post_laser_01",
       {{146, "-2"}, {147, "-3"}, {126, "1"}, {127, "1"}},
       part,
       "|(DESLOCAMENTO U SENT INV/POSI NOR)|G90 G92 X0. Y0. |G64 |M20 |GOTO 1|M21 |"},
      {"post_laser_01", {{144, "100"}, {145, "80"}, {146, "1"}, {147, "2"}, {129, "1"}}, part, "|N1 |G52 X50. Y40. |"},
      // The way in ends with an arc that is too short to be written.
      {"post_laser_01",
       {},
       "line from=0,5 lead=yes\narc centre=0,2 start=-90 end=-89.999 radius=2 lead=yes\nline to=10,0",
       "|G1 Y0. |M23 |G4 X0.5 |M22 |X10. |"},
  });
}

TEST(laser_with_subprogram, numbers_the_subprogram) {
  auto with_number = [](std::string number) {
    return tpost_test{.machine = "post_laser_01", .controls = {{146, "1"}, {147, "1"}}, .program_number = number}.run(
        operation("post_laser_01", part));
  };
  EXPECT_NE(with_number("123455").program.find("M98 P123456 \r\n"), std::string::npos);
  EXPECT_NE(with_number("").program.find("M30 \r\nO0001\r\n"), std::string::npos);
  EXPECT_EQ(with_number("7").program_number, "7");
  EXPECT_EQ(with_number("-7").error, 256);
}

TEST(laser_with_macro, writes_its_blocks) {
  expect_blocks({
      {"post_laser_02",
       {{144, "100"}, {146, "2"}, {147, "1"}},
       "pass technology=31 technology_name=\"Inox(2)\"\n" + part + "end\nline from=20,0 to=25,0",
       "|%|O0007( TEST )|( 26/12/26 10:20:30 )|(QTD.PECAS 2X1)|(DESLOCAMENTO Z SENT/HOR NOR/VER NOR)|G21 |G90 |"
       "G92 X0. Y0. |M102 (Inox<2>)|E31 |M100 |U60|G91 |( OP )|M103 |G1 G41 X3. Y-3. |G3 X2. Y-2. I2. J0. |G1 X10. |"
       "G0 G40 |M104 |X10. |M103 |G1 X5. |M104 |G90 |V60|GOTO 1|N1 |G0 X-5. Y5. |W60|N2 |G0 X95. Y5. |W60|"
       "M101 |G50 |M30 |%|"},
      {"post_laser_02", {{128, "1"}}, part, "/HOR NOR/VER INV)|G21 |G90 |G92 X0. Y0. |E12 |"},
      // Any pass names the material, but only a main cut the condition.
      {"post_laser_02", {}, "pass number=2 technology=31 technology_name=Inox\n" + part, "|M102 (Inox)|E12 |"},
  });
}

TEST(laser_with_macro, never_drifts) {
  const std::string program = run("post_laser_02", creeping_lines()).program;
  std::istringstream words(program.substr(program.find("U60")));
  std::map<char, double> sums;
  for (std::string word; words >> word;) sums[word[0]] += read_real(word.substr(1)).value_or(0);
  EXPECT_NEAR(sums['X'], 1234.4, 1e-6);
  EXPECT_NEAR(sums['Y'], -40.4, 1e-6);
}

// Of a sheet of 3 by 2, whose upper row is called "abc" and whose lower one "def".
std::string cutting_order(std::string_view machine, int button, int reversals) {
  const std::string program = run(machine, "line to=5,0",
                                  {{144, "1"},
                                   {145, "1"},
                                   {146, "3"},
                                   {147, "2"},
                                   {button, "1"},
                                   {127, reversals & 1 ? "1" : "0"},
                                   {128, reversals & 2 ? "1" : "0"}})
                                  .program;
  std::string order;
  for (std::size_t at = 0; (at = program.find("\nN", at + 1)) != std::string::npos;)
    order += static_cast<char>('d' + (program[program.find('X', at) + 1] - '0') -
                               3 * (program[program.find('Y', at) + 1] - '0'));
  return order;
}

TEST(lasers, visit_every_part_once_in_the_chosen_order) {
  // As it is, with the first check box, with the second, with both.
  const std::tuple<std::string_view, int, std::string_view> orders[] = {
      {"post_laser_01", 123, "abcdef fedcba cbafed defabc "}, {"post_laser_01", 124, "cbadef fedabc abcfed defcba "},
      {"post_laser_01", 125, "daebfc cfbead adbecf fcebda "}, {"post_laser_01", 126, "adebcf cfebad dabefc fcbeda "},
      {"post_laser_02", 120, "abcdef cbafed defabc fedcba "}, {"post_laser_02", 121, "cbadef abcfed fedabc defcba "},
      {"post_laser_02", 122, "daebfc fcebda adbecf cfbead "}, {"post_laser_02", 123, "adebcf cfebad dabefc fcbeda "}};
  for (const auto& [machine, button, expected] : orders) {
    std::string found;
    for (int reversals = 0; reversals < 4; ++reversals) found += cutting_order(machine, button, reversals) + " ";
    EXPECT_EQ(found, expected) << machine << " " << button;
  }
}

std::string lines(const std::vector<tpoint>& points, const std::string& more = "") {
  auto shown = [](const tpoint& point) { return real_to_str(point.x, 4) + "," + real_to_str(point.y, 4); };
  std::string text;
  for (std::size_t i = 1; i < points.size(); ++i)
    text += "line from=" + shown(points[i - 1]) + " to=" + shown(points[i]) + more + "\n";
  return text;
}

TEST(lasers, tell_parts_that_are_cut_into_each_other) {
  // With a way in of 10 mm from below, and a longer way out, which isn't cut.
  const std::string square = lines({{20, -10}, {20, 0}}, " lead=yes") +
                             lines({{20, 0}, {40, 0}, {40, 40}, {0, 40}, {0, 0}, {20, 0}}) +
                             lines({{20, 0}, {20, -30}}, " lead=yes");
  const std::string angle = lines({{0, 0}, {40, 0}, {40, 10}, {10, 10}, {10, 40}, {0, 40}, {0, 0}});
  const std::string narrow = lines({{0, 0}, {10, 0}, {10, 40}, {0, 40}, {0, 0}});
  const std::string disc = "arc centre=0,0 start=0 end=180 radius=20\narc centre=0,0 start=180 end=360 radius=20\n";
  struct tcase {
    std::string what, part;
    double step_x, step_y;
    int columns, rows;
    bool staggered, told;
  };
  for (const tcase& one : std::vector<tcase>{{"step too small", square, 30, 0, 3, 1, false, true},
                                             {"no step", square, 0, 0, 3, 1, false, true},
                                             {"side by side", square, 40, 0, 2, 1, false, true},
                                             {"half a millimetre", square, 40.5, 0, 100, 1, false, false},
                                             {"to the left", square, -40.5, -50.5, 2, 2, false, false},
                                             {"one part", square, 0, 0, 1, 1, false, false},
                                             {"none", square, 0, 0, 0, 5, false, false},
                                             {"one column", square, 0, 51, 1, 3, false, false},
                                             {"the way in", square, 50, 46, 1, 2, false, true},
                                             {"the way in between two parts", square, 50, 92, 4, 4, true, false},
                                             {"angles in each other", angle, 24, 24, 1, 2, true, false},
                                             {"angles", angle, 16, 16, 1, 2, true, true},
                                             {"every other row", narrow, 30, 30, 3, 3, true, true},
                                             {"the first two of these rows", narrow, 30, 30, 3, 2, true, false},
                                             {"discs", disc, 42, 73, 3, 3, true, false},
                                             {"discs that meet", disc, 42, 66, 3, 3, true, true}})
    for (const char* machine : {"post_laser_01", "post_laser_02"}) {
      const tpost_result result = run(machine, one.part,
                                      {{144, real_to_str(one.step_x, 3)},
                                       {145, real_to_str(one.step_y, 3)},
                                       {146, int_to_str(one.columns)},
                                       {147, int_to_str(one.rows)},
                                       {129, one.staggered ? "1" : "0"}});
      EXPECT_EQ(result.error, 0);
      EXPECT_EQ(result.warnings.contains(508), one.told) << machine << " " << one.what;
    }
}

TEST(lasers, look_at_a_full_sheet_at_once) {
  std::vector<tpoint> wheel;
  for (int i = 0; i <= 2000; ++i) wheel.push_back(point_at({}, 20, 2 * pi * i / 2000));
  EXPECT_TRUE(
      run("post_laser_01", lines(wheel), {{144, "41"}, {145, "41"}, {146, "100"}, {147, "100"}}).warnings.empty());
}

}  // namespace
}  // namespace kv::blocks
