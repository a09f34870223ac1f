#include "shell/construction/tests/scripts.hpp"

#include <cmath>
#include <sstream>

namespace kv {
namespace {

// The ends of all segments and arcs that a script lists.
std::vector<std::array<double, 2>> ends_in(const std::string& output) {
  std::vector<std::array<double, 2>> ends;
  const std::regex element(R"((?:sgret|accir \S+ \S+ \S+) (\S+) (\S+) (\S+) (\S+))");
  for (std::sregex_iterator found(output.begin(), output.end(), element), end; found != end; ++found)
    for (const int at : {1, 3}) ends.push_back({std::stod((*found)[at]), std::stod((*found)[at + 1])});
  return ends;
}

// A selected path: the rectangle from (-10, -20) to (30, 40).
const std::string box =
    typed(2009, "TRETANG 100=-10,-20 102=30,40") + steps("command 2029;press 7;click 0 -20;command 162");

std::string on_box(const std::string& script) {
  return std::regex_replace(output_of(box + steps(script)), std::regex("(question|dialog|start) .*\n| selected"), "");
}

TEST(generators, an_ellipse_is_one_closed_contour_and_one_step_of_undo) {
  const std::string ellipse = steps("command 2058;answer ELIPSE 100=80,40 102=5,7");
  const auto ends = ends_in(output_of(ellipse + "elements 1"));
  ASSERT_GE(ends.size(), 16u);
  for (const auto& [x, y] : ends) EXPECT_NEAR(std::hypot((x - 5) / 40, (y - 7) / 20), 1, 0.0005);
  EXPECT_EQ(output_of(ellipse + steps("menu 164;command 250;elements 1;menu 250") + ellipse +
                      steps("command 2069;press 1;command 222;click 45 7;read 110;press 1")),
            "dialog ELIPSE\nmenu 164 grey\nmenu 250 grey\ndialog ELIPSE\ndialog ORDENA_AUTO\ndialog GEOM_TRAJ\n"
            "read 110 \"5.000,7.000\"\n");
}

TEST(generators, the_radius_of_a_cam_grows_with_the_angle) {
  const auto ends = ends_in(output_of(steps("command 2059;press 1;elements 1")));
  ASSERT_FALSE(ends.empty());
  for (const auto& [x, y] : ends) EXPECT_NEAR(std::hypot(x, y), 50 + 10 * std::atan2(y, x) / std::acos(0), 0.01);
}

TEST(generators, radial_lengths_count_their_rays_in_both_directions) {
  const std::pair<std::string, std::vector<int>> cases[]{
      {"360", {40, 10, 20, 30}}, {"180", {40, 10, 20}}, {"-180", {40, 30, 20}}, {"0", {40}}};
  for (const auto& [total, lengths] : cases) {
    std::string expected;
    for (std::size_t i = 0; i < lengths.size(); ++i)
      expected += "text \"#" + std::to_string(500 + i) + "=" + std::to_string(lengths[i]) + ".000\"\n";
    EXPECT_EQ(on_box("command 2090;answer VARELUNT 100=90 102=" + total), expected);
  }
  EXPECT_EQ(on_box("command 2090;answer VARELUNT 102=0;elements 1"), "text \"#500=40.000\"\nsgret 0 0 0 40\n");
}

TEST(generators, figures_from_a_path) {
  EXPECT_EQ(on_box("command 2064;answer PTS_TRAJ 100=1;elements 1;command 2068;press 1"),
            "trpon -10 -20\ntrpon 30 -20\ntrpon 30 40\ntrpon -10 40\ntrpon -10 -20\nerror 347\n");
  EXPECT_EQ(output_of(typed_line("10,0", "50,0") +
                      steps("command 159;command 2062;answer USI_INCLIN 103=60,0 104=10,0 105=0;elements 1")),
            "dialog USI_INCLIN\nsgret 10 0 30 0 selected\n");
}

TEST(generators, letters_become_a_milling_and_keep_what_was_typed) {
  const std::string output =
      output_of(steps("command 2060;press 2;command 2060;answer LETRAS 101=I 103=0,-2 134=3;objects;command 2060;"
                      "read 101 134;answer LETRAS 101=;command 2060;answer LETRAS 103=0,1"));
  EXPECT_TRUE(std::regex_search(output, std::regex("type=tt_usin .* 0001\"\n[^]*read 101 \"I\"\nread 134 "
                                                   "\"3.000\"\nerror 310\n.*\nerror 327\n")))
      << output;
}

}  // namespace
}  // namespace kv
