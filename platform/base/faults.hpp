#pragma once
// The message numbers by name. Whatever can fail answers one of them, or 0; their texts stand in
// resources/texts/errors.tsv. Those of constructions that have no solution are in common/geometry/foundations.hpp.

namespace kv::fault {

// Files and lines.
inline constexpr int file_missing = 2;
inline constexpr int bad_path = 3;
inline constexpr int too_many_open_files = 4;
inline constexpr int access_denied = 5;  // or held by another program
inline constexpr int no_memory = 8;      // or no room in a table
inline constexpr int drive_not_ready = 21;
inline constexpr int read_or_write_failed = 31;
inline constexpr int file_in_use = 32;
inline constexpr int file_exists = 80;
inline constexpr int damaged_file = 100;
inline constexpr int disk_full = 101;
inline constexpr int file_not_open = 103;
inline constexpr int text_for_number = 106;
inline constexpr int bad_file_name = 123;
inline constexpr int serial_line_failed = 154;
inline constexpr int settings_denied = 254;
inline constexpr int unknown_file = 260;
inline constexpr int program_not_started = 271;
inline constexpr int path_too_long = 394;
inline constexpr int wrong_line_in_file = 425;
inline constexpr int unreadable_version = 480;  // of a drawing of another program; or it has a password

// What an operator types.
inline constexpr int value_out_of_range = 256;
inline constexpr int value_missing = 258;
inline constexpr int division_by_zero = 259;
inline constexpr int not_a_number = 262;
inline constexpr int bracket_left_open = 263;
inline constexpr int bracket_never_opened = 264;
inline constexpr int expression_not_recognised = 266;

// The drawing and its contours.
inline constexpr int not_in_a_path = 261;
inline constexpr int drawing_not_saved = 267;
inline constexpr int contour_turns_back = 295;
inline constexpr int some_corners_failed = 296;
inline constexpr int unfit_element = 306;
inline constexpr int not_a_point = 316;
inline constexpr int not_an_arc = 319;
inline constexpr int contour_not_closed = 320;
inline constexpr int point_off_element = 329;
inline constexpr int not_in_construction = 331;
inline constexpr int neither_segment_nor_arc = 332;
inline constexpr int too_few_points = 336;
inline constexpr int too_many_objects = 346;
inline constexpr int too_many_items_read = 349;
inline constexpr int too_many_holes_selected = 352;
inline constexpr int on_that_level_already = 353;
inline constexpr int name_taken = 355;
inline constexpr int level_hidden = 359;
inline constexpr int end_element_is_fixed = 361;
inline constexpr int no_points_selected = 366;
inline constexpr int no_circles_selected = 381;
inline constexpr int beyond_contour_end = 408;
inline constexpr int contour_is_closed = 415;
inline constexpr int no_opengl = 456;
inline constexpr int picture_failed = 459;

// Tool paths.
inline constexpr int contour_gone = 265;
inline constexpr int no_source_contours = 272;
inline constexpr int inside_corner_too_small = 275;
inline constexpr int nothing_to_rough = 302;
inline constexpr int tool_does_not_fit = 321;
inline constexpr int contours_do_not_match = 326;
inline constexpr int top_not_above_bottom = 327;
inline constexpr int circle_without_hole = 328;
inline constexpr int equal_heights = 330;
inline constexpr int contours_run_differently = 333;
inline constexpr int parts_not_reached = 371;
inline constexpr int no_technology = 373;
inline constexpr int entry_too_short = 375;
inline constexpr int exit_too_short = 376;
inline constexpr int height_not_positive = 385;
inline constexpr int hole_smaller_than_lead = 391;
inline constexpr int no_section_profile = 392;
inline constexpr int thread_data_missing = 410;
inline constexpr int no_tool_for_hole = 411;
inline constexpr int tool_larger_than_lead = 432;
inline constexpr int holes_contradict = 436;
inline constexpr int nothing_left_to_machine = 441;
inline constexpr int tool_too_large = 442;
inline constexpr int arc_too_small_for_tool = 444;
inline constexpr int no_room_for_ramp = 446;
inline constexpr int too_many_hole_kinds = 467;

// Sequences.
inline constexpr int sequence_name_taken = 277;
inline constexpr int no_tool_change_point = 341;
inline constexpr int no_safety_planes = 344;
inline constexpr int no_safety_distance = 345;
inline constexpr int program_not_found = 354;
inline constexpr int too_many_sequences = 362;
inline constexpr int sequence_full = 363;
inline constexpr int origin_not_first = 390;
inline constexpr int operation_after_return = 393;
inline constexpr int repetitions_overlap = 448;
inline constexpr int tool_change_below_planes = 450;
inline constexpr int planes_too_low = 451;

// What a machine can't do.
inline constexpr int compensated_uv_cut = 273;
inline constexpr int z_move_while_inclined = 278;
inline constexpr int wrong_compensation = 279;
inline constexpr int other_machine_kind = 307;
inline constexpr int nothing_after_stop = 317;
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
inline constexpr int inclined_arc_not_tangent = 397;
inline constexpr int no_such_operation = 398;
inline constexpr int only_constant_angle = 399;
inline constexpr int inclination_not_followed = 400;
inline constexpr int compensation_required = 409;
inline constexpr int no_left_hand_taps = 417;
inline constexpr int no_such_cycle = 431;
inline constexpr int compensated_rotary_move = 437;
inline constexpr int tool_clash = 452;  // a tool or an offset register with two meanings, or beyond 99
inline constexpr int no_helix = 454;
inline constexpr int two_compensations_or_helix = 457;
inline constexpr int registers_equal = 461;
inline constexpr int no_clearance = 462;
inline constexpr int output_name_too_long = 464;
inline constexpr int mixed_inclinations = 466;  // by an angle and by two profiles in one program
inline constexpr int inclination_too_steep = 470;

}  // namespace kv::fault
