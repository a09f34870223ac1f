#pragma once
// Arcs that a program tells by their ends and R, so that the control finds their centre itself.
#include "common/records/plane_figures.hpp"

namespace kv {

// Whether it finds the centre more than 0.005 mm beside the drawn one: such an arc needs two blocks, each for half its
// angle. The ends and R, which is negative for more than half a circle, are those of the program, with its rounding.
bool radius_misleads(const tarc& arc, const tpoint& start, const tpoint& end, double radius);

}  // namespace kv
