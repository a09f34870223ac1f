#pragma once
// One tooth of a gear about the origin, with its axis upward.
#include "drawing/gears/gear_data.hpp"

#include <vector>

namespace kv {

// Counter-clockwise: the root of the gap on its right, up one flank, over the tip and down the other. The gear is valid
// and complete. A message number.
int make_tooth(const tgear_data& gear, std::vector<telement>& tooth);

}  // namespace kv
