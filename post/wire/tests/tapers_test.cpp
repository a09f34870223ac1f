// Inclined cuts without a side of compensation, behind stops and in passes that run back, and the heights of two
// profiles.
#include "post/wire/tests/dialect_cases.hpp"

namespace kv {
namespace {

// Moves of the programmed contour and of the other one, 30 mm higher and 1 mm to the left: 1.909 degrees.
const std::string bare = " feed=4 technology=2\n", heights = "reference at=0,0\n" + operation;
std::string wall(std::string_view from, std::string_view to, std::string_view upper_from, std::string_view upper_to,
                 const std::string& codes) {
  return std::string("line from=").append(from).append(" to=").append(to).append(codes) +
         std::string("line from=").append(upper_from).append(" to=").append(upper_to).append(codes);
}
std::string corner(const std::string& codes, std::string_view stop = {}) {
  return wall("0,0", "5,0", "0,0", "4,0", lead) + wall("5,0", "5,8", "4,0", "4,7", codes).append(stop) +
         wall("5,8", "0,8", "4,7", "0,7", codes) + wall("0,8", "-5,8", "0,7", "-5,8", lead);
}
const std::string taper = "pass operation=taper taper=1.909152", without_side = heights + taper + " side=none" + bare,
                  stop = "stop at=5,8\nstop at=4,7\n";
const std::string profiles = heights + "pass operation=two_profiles side=none" + bare;
// Straight on to the wall, and back on the other side.
const std::string there = wall("0,0", "5,0", "0,0", "5,1", lead) + wall("5,0", "9,0", "5,1", "9,1", left) +
                          wall("9,0", "14,0", "9,1", "14,0", lead),
                  right = " side=right register=2 offset=0.14 feed=4 technology=2\n",
                  back = wall("14,0", "9,0", "14,0", "9,1", lead) + wall("9,0", "5,0", "9,1", "5,1", right) +
                         wall("5,0", "0,0", "5,1", "0,0", lead);

INSTANTIATE_TEST_SUITE_P(
    tapers, wire_dialects,
    testing::ValuesIn(std::vector<tdialect_case>{
        {"lean without a side",
         7,
         {},
         without_side + corner(bare) + "end",
         "G1 X5. G51 A0.\nY8. A1.909\nX0.\nX-5. G50\n"},
        {"lean without a side",
         4,
         {},
         without_side + corner(bare) + "end",
         "G51 A0. H000\nY8. A1.909\nX0.\nX-5. G50\n"},
        {"lean without a side",
         8,
         {},
         without_side + corner(bare) + "end",
         "G01 X5.\nG51 T1.9092\nY8.\nX0.\nG40 G50 T0.\nX-5.\n"},
        {"as with one", 8, {}, heights + taper + left + corner(left) + "end", "G01 X5.\nG41 G51 T1.9092\nY8.\n"},
        {"over a stop", 7, {}, without_side + corner(bare, stop) + "end", "Y8. A1.909\nM1\nX0.\nX-5. G50\n"},
        {"over a stop",
         24,
         {{125, "1"}},
         without_side + corner(bare, stop) + "end",
         ":POS L XA5 YA0 F4 M32\n:POS L XA5 YA8\n:CYC 2 M1 ; PARADA DO OPERADOR\n:POS L XA0 YA8\n"
         ":POS L XA-5 YA8 M34\n"},
        {"lean to the other side on the way back",
         24,
         {{125, "1"}},
         heights + taper + " count=2" + left + there + "pass operation=taper taper=-1.909152 number=2 count=2" + right +
             back + "end",
         ":POS L XA14 YA0 M34\n:CYC 10 ANGULO 1.909 HUV H21 HFIXO H22 HPROG1 0 HINF 0 HPROG2 30 AVANCO 4 HPECA 30\n"
         ":TCL 2 S0 COFF R0\n"},
        {"of two profiles have their heights above the table",
         21,
         {{104, "5"}, {127, "1"}},
         profiles + corner(bare) + "end",
         "G92 H35 Q0\nG01 X5.167 U-1.167 V0 F20\n"}}));

}  // namespace
}  // namespace kv
