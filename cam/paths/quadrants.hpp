#pragma once
// Parts of a path's elements.
#include "cam/paths/moves.hpp"

namespace kv {

// A part without length is left out.
void append_part(tmoves& path, telement element, const tpoint& from, const tpoint& to);
// Arcs are cut at their highest, lowest, leftmost and rightmost points, so that each element runs one way in x and y.
tmoves in_quadrants(const tmoves& path);

}  // namespace kv
