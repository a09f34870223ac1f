#pragma once
#include "drawing/document/document.hpp"

namespace kv {

// A copy of a profile, "Trajetoria", in which a lathe tool can reach everything: stretches that run in a forbidden
// direction give way to straight bridges, from where they begin along a limit direction to where that meets the profile
// again. Forbidden is the half turn to the left of limit_2 in one direction of travel, and the half turn to the right
// of limit_1 in the other; with limit_2_first the first of them counts along the profile as it runs, else the second.
// Null when the memory does not suffice.
tdrawing_object* limit_contour_directions(tdocument& document, const tdrawing_object& profile, bool limit_2_first,
                                          double limit_1, double limit_2);

}  // namespace kv
