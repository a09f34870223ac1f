#pragma once
// B-splines, which the file stores as a header with knots, poles and weights for its components.
#include "dgn/formats/stored_elements.hpp"

namespace kv::dgn {

// Gives each header its whole curve. One whose counts don't fit is left out with error 100; one with weights, or closed
// with knots, with 480 when no way to read it fits its box.
void assemble_splines(trow& row);

// Points of an assembled spline, close enough to each other to tell its box.
tpoints points_along(const tspline& bent);

}  // namespace kv::dgn
