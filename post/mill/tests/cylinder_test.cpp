// Work round a cylinder: on a radius of 57.29578 mm, a millimetre of the wrapped axis is a degree.
#include "post/mill/tests/block_cases.hpp"

namespace kv {
namespace {

using namespace block_cases;

const tcontrol_values wraps_x{{105, "1"}, {108, "57.29578"}}, wraps_y{{106, "1"}, {108, "57.29578"}};

tcontrol_values with(tcontrol_values controls, std::initializer_list<int> on) {
  for (int id : on) controls[id] = "1";
  return controls;
}

// The same cut twice, with the table turned by 90 degrees before the second one.
std::string turned(std::string_view cut) {
  const std::string tool = "levels bottom=-1\ntool number=3 speed=1200 diameter=3 plunge_feed=60 step=1\n",
                    path = tool + std::string(cut) + "\nend\n";
  return path + "turn_table angle=90\n" + path;
}

TEST(a_turned_table, stays_turned_for_the_next_cuts) {
  const std::string along_x = turned("line from=5,5 to=20,5 feed=200"),
                    along_y = turned("line from=5,5 to=5,20 feed=200");
  expect_blocks({
      {24, {}, along_x, "|A90|X0 Y5 A95 M9|G0 Z50|X0 Y5 A95|G0 Z2|G1 Z-1 F60|A110 F200|", wraps_x},
      {24, {}, along_y, "|A90|X5 Y0 A95 M9|G0 Z50|X5 Y0 A95|G0 Z2|G1 Z-1 F60|A110 F200|", wraps_y},
      // The table's own angle doesn't know of Inverse.
      {24, {}, along_y, "|A90|X5 Y0 A85 M9|G0 Z50|X5 Y0 A85|G0 Z2|G1 Z-1 F60|A70 F200|", with(wraps_y, {110})},
      // Only the first angle of an operation is no increment.
      {4, {}, along_y, "|A90.|M55|X5. Y0. A95. M09|", with(wraps_y, {111})},
      {4, {}, along_y, "|X5. Y0. A95.|G00 Z2.|G01 Z-1. F60|G91 A15. G90 F200|", with(wraps_y, {111})},
      // Here a place where the tool stands isn't written again, but its angle has changed.
      {10,
       {120, 127},
       turned("line from=5,5 to=5,20 feed=200\nline from=5,20 to=5,5 feed=200"),
       "|N12 G00 Y0 A95|",
       wraps_y},
  });
}

}  // namespace
}  // namespace kv
