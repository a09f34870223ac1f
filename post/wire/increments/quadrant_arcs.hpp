#pragma once
// Moves as a control needs them that knows arcs only within one quadrant.
#include "common/records/telement.hpp"

#include <array>
#include <vector>

namespace kv {

// Where an arc crosses the axes through its centre, in its order, and its end.
std::vector<tpoint> quadrant_ends(const tarc& arc);

// A line with a shallow dent of three arcs of that radius on its right side, all tangent. Refuses a line that has no
// room for them.
std::array<telement, 5> post_entry_detour(const telement& line, double radius);

}  // namespace kv
