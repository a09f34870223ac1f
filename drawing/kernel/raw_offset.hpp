#pragma once
// The path beside a contour before undercuts are cut out of it.
#include "drawing/kernel/piece.hpp"

#include <vector>

namespace kv {

// Every piece of the contour moved to the right by the distance, and joined to the next one: by arcs around outer
// corners, or else extended until they meet. Where there is no room the path crosses itself. Arcs that become points
// are left out; that of a closed contour is closed.
std::vector<tpiece> raw_offset(const std::vector<tpiece>& contour, double distance, bool arc_corners);

}  // namespace kv
