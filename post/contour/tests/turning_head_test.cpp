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

// C is the direction of each side, whatever leads there; on the left it is half a turn less.
TEST(jig_grinder_with_cycles, turns_the_head_along_the_contour) {
  const std::string corner = "line from=0,0 to=20,0 side=right feed=20\nline from=20,0 to=20,15 side=right feed=20\n",
                    out = "line from=20,15 to=30,15 feed=20 lead=yes\n";
  const std::string on_left = "line from=0,0 to=20,0 side=left feed=20\nline from=20,0 to=20,-15 side=left feed=20\n";
  expect_blocks({
      // From the side, at a right angle.
      {"post_grind_01",
       {},
       "line from=0,-10 to=0,0 feed=20 lead=yes\n" + corner + out,
       "|N80 C0. |/N90 M81 |/N100 M22 |/N110 M13 |N120 G140 R1 |N130 ( OP )|N140 G1 G42 Y0. F200. |N150 G1 X20. F200. |"
       "N160 C90. |N170 G1 Y15. F200. |N180 G1 G40 X30. F200. |N190 M140 |"},
      {"post_grind_01",
       {},
       "line from=0,-10 to=0,0 feed=20 lead=yes\n" + on_left,
       "|N80 C-180. |/N90 M81 |/N100 M22 |/N110 M13 |N120 G140 R1 |N130 ( OP )|N140 G1 G41 Y0. F200. |"
       "N150 G1 X20. F200. |N160 C-270. |"},
      // Without a way in.
      {"post_grind_01",
       {},
       corner + out,
       "|N80 C0. |/N90 M81 |/N100 M22 |/N110 M13 |N120 G140 R1 |N130 ( OP )|N140 G1 G42 X20. F200. |N150 C90. |"},
  });
}

TEST(jig_grinder_with_cycles, tells_another_radius_of_its_wheel) {
  auto program = [](const std::string& second_tool) {
    const std::string first = operation("post_grind_01", "line to=10,0 side=right feed=80");
    return tpost_test{.machine = "post_grind_01"}
        .run(first + "operation text=finish\ntool operation=profile " + second_tool +
             "\nline to=10,0 side=right feed=80\nend")
        .program;
  };
  EXPECT_NE(program("number=3 register=6 offset=1.95").find("M20 \r\nN170 G60 U1.95 \r\nN180 G0 G40 X0. "),
            std::string::npos);
  for (const std::string same : {"number=3 register=4 offset=2", "number=5 register=6 offset=1.95"})
    EXPECT_EQ(program(same).rfind("G60"), program(same).find("G60")) << same;
}

TEST(contour_grinder_with_normal_control, writes_its_blocks) {
  const std::string right = "line from=0,-5 feed=50 lead=yes\nline to=10,0 side=right feed=50\n";
  const std::string half = "arc centre=10,5 start=-90 end=90 radius=5 side=right feed=50\n";
  expect_blocks({
      {"post_grind_02",
       {},
       right + half + "line from=10,10 to=10,15 feed=9999 lead=yes",
       "|G200 |G54 |M20 |T03 |S12000 |G60 U0. |G0 G40 X0. Y-5. C-90. |M82 |/5 M22 |/5 GOTO 20 |N10 M21 |N20 /1 M03 |"
       "/2 M08 |G4 x3. |G140 R1 |( OP )|G1 G42 Y0. F50 |G1 G42.1 X10. |G3 Y10. I0. J5. |G0 G40 G40.1 Y15. F9999 |"
       "M140 |M20 |G200 |M02 |%|"},
      {"post_grind_02",
       {{120, "1"}, {121, "1"}, {122, "1"}},
       right + half,
       "|N40 G111 W-150. Q53|N50 M45 |N60 M01 |N70 T03 |N80 /6 M06 |N90 M44 S12000 |N100 M01 |N110 G60 U0. |N120 M40 |"
       "N130 G0 G40 X0. Y-5. C90. |N140 G111 W0. |N150 M90 Z1. U1. D-2. F12000 |N160 /1 M22 |N170 /3 M13 |"
       "N180 G140 R1 |N190 ( OP )|N200 G1 G42 Y0. F50 |N210 G1 G41.1 X10. |N220 G3 Y10. R-5. |"},
      {"post_grind_02", {}, right + "end\n" + right, "|G0 G40 X0. Y-5. C0. |"},
      // Steps that are too small to be written don't add up.
      {"post_grind_02", {}, "line to=1,0\nline to=2,0.0004\nline to=3,0.0008", "|G1 X2. |G1 X3. Y0.0008 |"},
  });
}

TEST(jig_grinder_with_dwells, writes_its_blocks) {
  const std::string circles =
      "arc centre=0,5 start=-90 end=180 radius=5 side=right\n"
      "arc centre=0,5 start=180 end=90 radius=5 side=right\n";
  expect_blocks({
      {"post_grind_03",
       {},
       way_in + along_x + "line from=10,0 to=10,5 side=left feed=80",
       "|( 26/12/26 10:20:30 )|G90 |G0 G40 X-5. Y5. |( OP )|C180. |/5 G4 x2. M15 |/5 GOTO 20 |N10 G4 x2. M17 |"
       "N20 G1 G41 X-2. Y2. F50 |G3 X0. Y0. I2. J0. |G1 X10. F80 |G1 Y5. |/5 G4 x2. M16 |/5 GOTO 40 |N30 G4 x2. M18 |"
       "N40 G0 c360. |G92 c0. |M02 |%|"},
      {"post_grind_03",
       {{120, "1"}},
       "line to=10,0\nline from=10,0 to=20,-10\nline from=20,-10 to=30,-10",
       "|N50 C0. |N60 G1 X10. |N70 C-45. |N80 G1 X20. Y-10. |N90 G1 X30. |N100 /5 G4 x2. M16 |N110 /5 GOTO 130 |"},
      {"post_grind_03", {{121, "1"}}, circles, "|C0. |G3 G42 X-5. Y5. R-5. C270. |G3 X0. Y10. R-5. C540. |"},
      {"post_grind_03", {}, circles, " G0 c720. |"},
  });
}

TEST(contour_grinder_with_loop, writes_its_blocks) {
  const std::string circle =
      "heights closure=1\nline from=0,2 lead=yes\n"
      "arc centre=0,5 start=-90 end=90 radius=5 side=left\n";
  expect_blocks({
      {"post_grind_07",
       {},
       "line from=0,-5 feed=4 lead=yes\nline to=10,0 side=right feed=4",
       "|G150 G91 G28 C0. |G92 C0. |G90 |G00 X0. Y-5. C270. |M03 |M22 |WHILE [#1010 EQ 0] DO1 |M20 |M23 |"
       "G01 Y0. F4 |G01 G152 X10. |M21 |G00 X0. Y-5. C270. |END1 |M05 |M30 |%|"},
      {"post_grind_07",
       {},
       circle + "arc centre=0,5 start=90 end=270 radius=5 side=left",
       " C90. |M03 |M20 |M22 |WHILE [#1010 EQ 0] DO1 |M23 |G01 Y0. |G03 G151 Y10. J5. |G03 Y0. J-5. |G92 C90. |END1 |"
       "M21 |M05 |"},
  });
  const tpost_result kinked = run("post_grind_07", circle + "arc centre=0,5 start=90 end=269.88 radius=5 side=left");
  EXPECT_EQ(kinked.error, 320);
  EXPECT_TRUE(kinked.program.ends_with("G92 C89.88 \r\n"));
}

}  // namespace
}  // namespace kv::blocks
