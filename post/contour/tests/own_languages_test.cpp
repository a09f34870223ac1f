// The flame cutter, the spot welder and the profile grinder's table.
#include "post/contour/tests/blocks.hpp"

namespace kv::blocks {
namespace {

TEST(flame_cutter, writes_steps_and_function_codes) {
  const std::string half = "arc centre=10,0 start=180 end=360 radius=10";
  expect_blocks({
      {"post_cut_01", {}, "line to=12.34,-5\nline to=14.8,-5", "|%%%%%|0|30|7|+123-50|+25+|8|38|0|%%%%%"},
      {"post_cut_01", {}, "reference at=-1,2\n" + half, "|0|5|+10-20|6|30|7|+200++100++|8|"},
      {"post_cut_01", {}, "line to=0.4,0\nline to=0.8,0\nline to=1.2,0.1\nline to=2,0", "|7|+12+1|8|"},
      {"post_cut_01", {{120, "1"}}, half, "|7|+29-71|+71-29|+71+29|+29+71|8|"},
      {"post_cut_01", {{120, "1"}}, "arc centre=2,0 start=180 end=0 radius=-2", "|7|+40+|8|"},
  });
}

}  // namespace
}  // namespace kv::blocks
