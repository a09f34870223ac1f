// The angle of the head, and the frames of the programs.
#include "post/contour/tests/blocks.hpp"

namespace kv::blocks {
namespace {

const std::string way_in =
    "line from=-5,5 to=-2,2 feed=50 lead=yes\n"
    "arc centre=0,2 start=180 end=270 radius=2 side=left feed=50 lead=yes\n";
const std::string along_x = "line from=0,0 to=10,0 side=left feed=80\n";

TEST(jig_grinder_with_cycles, writes_its_blocks) {
  expect_blocks({
      {"post_grind_01",
       {},
       way_in + along_x + "arc centre=10,5 start=-90 end=0 radius=5 side=left feed=10",
       "|%|O0007( TEST )|N10 G200 |/N20 M20 |N30 G60 U2. |N40 G0 G40 X-5. Y5. |N50 G0 G91 G28 c0. |N60 G90 |"
       "N70 G92 C0. |N80 C-180. |/N90 M81 |/N100 M22 |/N110 M13 |N120 G140 R1 |N130 ( OP )|"
       "N140 G1 G41 X-2. Y2. F500. |N150 G3 X0. Y0. I2. J0. F1. |N160 G1 X10. F800. |"
       "N170 G3 X15. Y5. I0. J5. C-90. F60. |N180 M140 |/N190 M20 |N200 G0 G53 Y300. |N210 G200 |N220 M02 |%|"},
      // A right turn of 100°, and the feed outside an arc.
      {"post_grind_01",
       {},
       way_in + along_x + "arc centre=0.151922,1.736482 start=-10 end=-90 radius=-10 side=left feed=10",
       "|N170 C80. |N180 G2 X0.152 Y-8.264 I-9.848 J1.736 C0. F120. |"},
      {"post_grind_01", {}, "arc centre=0,5 start=-90 end=0 radius=5 feed=99", "|N40 G0 G40 X0. Y0. |"},
      {"post_grind_01", {}, "line to=3,0 feed=9999", " G0 X3. F99990. |"},
      {"post_grind_01",
       {{120, "1"}, {121, "1"}},
       way_in + along_x,
       "|/N20 M20 |/N30 M81 |/N40 M08 |/N50 G190 U2. R1 X0. Y0. |/N60 G100 U2. R1 |N70 ( OP )|N80 G0 X0. Y0. |"
       "/N90 G167 |"},
      {"post_grind_01", {{121, "1"}}, along_x, " G195 U2. R1 X0. Y0. |/N60 G120 U2. R1 |"},
      {"post_grind_01", {}, "", "|N10 G0 G53 Y300. |N20 G200 |N30 M02 |%|"},
  });
}

}  // namespace
}  // namespace kv::blocks
