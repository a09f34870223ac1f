#pragma once
// Where a mill that can't plunge comes down again on a level that it has cut in part.
#include "cam/paths/ramps.hpp"

namespace kv {

// Behind a rapid move a ramp record goes before a way down into material, in the longest free way or else along the
// first line behind it. False where neither has room: the mill plunges there.
bool add_ramps_down(tmoves& level, const tramp_room& room, double least_length, double tool_radius);

}  // namespace kv
