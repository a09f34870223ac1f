// The four cuts as an operator makes them. The lines x = 30 and x = -30 meet a radius of 50 at a height of 40.
#include "shell/construction/tests/scripts.hpp"

#include <sstream>

namespace kv {
namespace {

constexpr int trim = 2021, trim_both = 2022, cut_between = 2023, break_apart = 2024;

const std::string cutters = typed_line("30,10", "30,60") + typed_line("-30,10", "-30,60");
const std::string segment = typed_line("-60,40", "60,40"), short_segment = typed_line("-10,40", "10,40");
const std::string upper_half = typed(2003, "TARCO 100=0,0 102=50 103=0,180");
const std::string clockwise_half = "command 2003\n" + typed_point("-50,0") + typed_point("0,50") + typed_point("50,0");
const std::string circle = typed_circle("0,0", "50");
const std::string right = "click 30 20\n", left = "click -30 20\n";
// The line meets the circle twice; the operator is shown both, the lower one first.
const std::string upper_solution = "click 0 0 right\nkey enter\n";

// The elements but for untouched cutters, sorted, with ";" between them.
std::string after_cut(const std::string& figure, int command, const std::string& operands) {
  std::istringstream output(
      output_of(cutters + figure + "command " + std::to_string(command) + "\n" + operands + "elements 1\n"));
  std::multiset<std::string> lines;
  for (std::string line; std::getline(output, line);) lines.insert(line.substr(0, line.find(" selected")));
  lines.erase("sgret 30 10 30 60");
  lines.erase("sgret -30 10 -30 60");
  std::string joined;
  for (const std::string& line : lines) joined += (joined.empty() ? "" : ";") + line;
  return joined;
}

struct tcut {
  int command;
  std::string operands, result;
};

void expect_cuts(const std::string& figure, const std::vector<tcut>& cuts) {
  for (const auto& [command, operands, result] : cuts)
    EXPECT_EQ(after_cut(figure, command, operands), result) << command << " " << operands;
}

TEST(cuts, of_a_segment) {
  expect_cuts(segment, {{trim, "click 50 40\n" + right, "sgret -60 40 30 40"},
                        {trim, "click 10 40\n" + right, "sgret 30 40 60 40"},
                        {trim, "click -50 40\n" + typed_distance("-5"), "sgret -55 40 60 40"},
                        {trim_both, "click 50 40\n" + right, "sgret -60 40 30 40;sgret 30 40 30 60"},
                        {break_apart, "click 50 40\n" + typed_distance("7"), "sgret -60 40 53 40;sgret 53 40 60 40"},
                        {cut_between, "click 50 40\n" + right + left, "sgret -60 40 -30 40;sgret 30 40 60 40"}});
  expect_cuts(short_segment,
              {{trim, "click 8 40\n" + right, "sgret -10 40 30 40"},
               {trim, "click -8 40\n" + right, "sgret -10 40 30 40"},
               {trim_both, "click -8 40\n" + right, "sgret -10 40 30 40;sgret 30 40 30 60"},
               {cut_between, "click 8 40\n" + right + left + "command 2028\n", "error 308;sgret -10 40 10 40"}});
}

TEST(cuts, undone_leave_no_highlight) {
  for (const int command : {trim, trim_both, cut_between, break_apart})
    EXPECT_EQ(output_of(cutters + segment + "click 0 40 shift\ncommand " + std::to_string(command) + "\nclick 50 40\n" +
                        right + (command == cut_between ? left : "") + "command 250\nelements 1\n"),
              "sgret 30 10 30 60\nsgret -30 10 -30 60\nsgret -60 40 60 40 selected\n")
        << command;
}

TEST(cuts, of_an_arc) {
  expect_cuts(upper_half,
              {{trim, "click 48 14\n" + right, "accir 0 0 50 30 40 -50 0"},
               {trim, "click -48 14\n" + typed_distance("25*3.14159265"), "accir 0 0 50 50 0 0 -50"},
               {trim_both, "click 0 50\n" + left + upper_solution, "accir 0 0 50 -30 40 -50 0;sgret -30 40 -30 60"},
               {break_apart, "click 0 50\n" + right, "accir 0 0 50 30 40 -50 0;accir 0 0 50 50 0 30 40"},
               {cut_between, "click 0 50\n" + left + right, "accir 0 0 50 -30 40 -50 0;accir 0 0 50 50 0 30 40"}});
}

TEST(cuts, of_a_clockwise_arc) {
  expect_cuts(clockwise_half,
              {{trim, "click 48 14\n" + right, "accir 0 0 -50 -50 0 30 40"},
               {trim, "click -48 14\n" + typed_distance("25*3.14159265"), "accir 0 0 -50 0 -50 50 0"},
               {trim_both, "click 0 50\n" + left + upper_solution, "accir 0 0 -50 -50 0 -30 40;sgret -30 40 -30 60"},
               {break_apart, "click 0 50\n" + right, "accir 0 0 -50 -50 0 30 40;accir 0 0 -50 30 40 50 0"},
               {cut_between, "click 0 50\n" + right + left, "accir 0 0 -50 -50 0 -30 40;accir 0 0 -50 30 40 50 0"}});
}

TEST(cuts, of_a_circle) {
  expect_cuts(circle, {{trim, "click 0 50\n" + right, "accir 0 0 50 30 40 0 50"},
                       {break_apart, "click 0 50\n" + right, "accir 0 0 50 -30 -40 30 40;accir 0 0 50 30 40 -30 -40"},
                       {cut_between, "click 0 50\n" + right + left, "accir 0 0 50 -30 40 30 40"},
                       {cut_between, "click 0 -50\n" + right + left, "accir 0 0 50 30 40 -30 40"}});
}

}  // namespace
}  // namespace kv
