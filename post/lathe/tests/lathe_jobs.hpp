#pragma once
// Tools and cycles for the tests of lathes.
#include "post/tests/support/post_program.hpp"

namespace kv {

inline constexpr std::string_view head = R"(
sequence text=Eixo machine=lathe
tool_change x=150 y=100
)";
inline constexpr std::string_view turning_tool = R"(
operation text=Acabar
tool_name text="VNMG (4) R"
tool operation=finishing number=3 register=4 speed_limit=2000 cutting_speed=100 nose_radius=0.4 largest_radius=12 smallest_radius=8
)";
inline constexpr std::string_view threading_tool = R"(
operation text=Rosca
tool operation=thread kind=threading number=5 register=5 speed_limit=900 cutting_speed=60 step=0.25
)";
inline constexpr std::string_view drill = R"(
operation text=Furar
tool operation=drill kind=drill number=6 register=6 speed_limit=800 width=10 angle=90 feed=0.15
)";

inline std::string job(std::initializer_list<std::string_view> records) {
  std::string text(head);
  for (std::string_view part : records) text.append(part).append("\n");
  return text;
}

inline constexpr std::string_view outer_thread =
    "cycle kind=thread start=0 end=-18 pitch=2 approach=4 overrun=1 diameters=40,37.6 profile_angle=60 starts=1";
// The radius changes by 1 mm in 10 mm.
inline constexpr std::string_view inner_taper =
    "cycle kind=thread start=0 end=-15 pitch=2 approach=4 overrun=1 diameters=30,28 profile_angle=60 "
    "taper_angle=5.710593 internal=yes starts=3";
inline constexpr std::string_view hole =
    "cycle kind=drill start=-1 end=-30 largest_peck=8 smallest_peck=4 approach=2 add_point=yes";

}  // namespace kv
