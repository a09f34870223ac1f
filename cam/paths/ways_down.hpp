#pragma once
// Where a mill that can't plunge comes down again on a level that it has cut in part.
#include "cam/paths/ramps.hpp"

namespace kv {

// Behind a rapid move a ramp record goes before a way down into material, in the longest free way or else along the
// first line behind it. False where neither has room: the mill plunges there.
bool add_ramps_down(tmoves& level, const tramp_room& room, double least_length, double tool_radius);

// A pass comes down at rapid where its ramps begin, on the level above. A ramp record that would begin on what that
// level has left gets another way. The length is that of a whole ramp, to and fro. False where a record has no other
// way.
bool begin_ramps_clear(tmoves& level, const tmoves& above, const tramp_room& room, double tool_radius,
                       double ramp_length);

}  // namespace kv
