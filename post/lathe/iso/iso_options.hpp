#pragma once
// The options that several ISO lathes offer under the same numbers, and their check boxes.
#include "post/lathe/iso/iso_lathe.hpp"

#include <string_view>

namespace kv {

inline constexpr tlathe_options usual_options{.front_tools = 121,
                                              .arc_centres = 122,
                                              .constant_speed = 123,
                                              .turret = 124,
                                              .way_to_first_tool = 125,
                                              .forward_is_m3 = 126,
                                              .reverse_threads = 127};
inline constexpr std::string_view usual_check_boxes = R"(  check 121 @x_plus_front
  check 122 @arcs_with_ik
  check 123 @constant_cutting_speed
  check 124 @tools_tower
  check 125 @tool_positioning_at_start
  check 126 @m3_standard_direction
  check 127 @inverse_rotation_for_threading
)";

// A control with two systems of G codes, and G28 and T00 on the way to the tool change.
inline constexpr tiso_lathe_table two_systems_table{
    .lathe = {.words = iso_words,
              .options = {.front_tools = 121,
                          .arc_centres = 122,
                          .constant_speed = 123,
                          .turret = 125,
                          .way_to_first_tool = 128,
                          .forward_is_m3 = 129,
                          .reverse_threads = 130,
                          .reference_return = 126,
                          .cancel_offset = 127}},
    .number_width = 8,
    .work_offset = true,
    .g50_system = 124,
    .rigid_tapping = trigid_tapping::m29_behind,
};
inline constexpr std::string_view two_systems_check_boxes = R"(  check 121 @x_plus_front
  check 122 @arcs_with_ik
  check 123 @constant_cutting_speed
  check 124 @max_rpm_g50
  check 125 @tools_tower
  check 126 @change_with_g28
  check 127 @change_with_t00
  check 128 @tool_positioning_at_start
  check 129 @m3_standard_direction
  check 130 @inverse_rotation_for_threading
)";

}  // namespace kv
