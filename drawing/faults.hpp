#pragma once
// Message numbers by name: the drawing and its contours.
#include "common/faults.hpp"

namespace kv::fault {

inline constexpr int contour_turns_back = 295;
inline constexpr int some_corners_failed = 296;
inline constexpr int not_in_construction = 331;
inline constexpr int neither_segment_nor_arc = 332;
inline constexpr int too_few_points = 336;
inline constexpr int too_many_items_read = 349;
inline constexpr int too_many_holes_selected = 352;
inline constexpr int on_that_level_already = 353;
inline constexpr int name_taken = 355;
inline constexpr int no_points_selected = 366;
inline constexpr int no_circles_selected = 381;
inline constexpr int beyond_contour_end = 408;

// Heights and holes.
inline constexpr int top_not_above_bottom = 327;
inline constexpr int circle_without_hole = 328;

}  // namespace kv::fault
