#pragma once
// Message numbers by name: what a machine can't do.
#include "common/faults.hpp"

namespace kv::fault {

inline constexpr int no_technology = 373;
inline constexpr int compensated_uv_cut = 273;
inline constexpr int z_move_while_inclined = 278;
inline constexpr int other_machine_kind = 307;
inline constexpr int inclined_exit_too_early = 318;
inline constexpr int offset_clash = 324;  // a register with two values
inline constexpr int offset_too_high = 325;
inline constexpr int technology_out_of_range = 334;
inline constexpr int p_code_too_high = 335;
inline constexpr int s_code_too_high = 337;
inline constexpr int heights_differ = 338;  // of inclined operations in one program
inline constexpr int main_contour_changes_side = 339;
inline constexpr int inclination_not_programmable = 340;
inline constexpr int stop_after_conical_arc = 343;
inline constexpr int first_line_too_short = 356;
inline constexpr int not_tangent = 357;
inline constexpr int arc_too_small = 364;  // for its compensation
inline constexpr int arc_after_inclined_entry = 367;
inline constexpr int arc_before_inclined_exit = 368;
inline constexpr int inclined_along_entry = 369;
inline constexpr int upper_contour_jumps = 370;
inline constexpr int no_deferred_passes = 374;
inline constexpr int no_tool_change_command = 378;
inline constexpr int no_such_command = 379;
inline constexpr int no_auxiliary_function = 380;
inline constexpr int above_part_height = 386;
inline constexpr int no_cutting_condition = 387;
inline constexpr int angle_mixed_with_uv = 388;
inline constexpr int only_constant_angle = 399;
inline constexpr int inclination_not_followed = 400;
inline constexpr int compensation_required = 409;
inline constexpr int no_left_hand_taps = 417;
inline constexpr int no_such_cycle = 431;
inline constexpr int compensated_rotary_move = 437;
inline constexpr int no_helix = 454;
inline constexpr int no_clearance = 462;
inline constexpr int mixed_inclinations = 466;  // by an angle and by two profiles in one program
inline constexpr int inclination_too_steep = 470;
inline constexpr int on_spindle_axis = 498;  // a driven tool, or its path that doesn't go round the work
inline constexpr int turns_backwards = 499;  // a drill or tap, or what cuts a thread
inline constexpr int no_words_for_command = 501;
inline constexpr int parts_meet_on_sheet = 508;

}  // namespace kv::fault
