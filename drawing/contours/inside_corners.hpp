#pragma once
#include "drawing/document/object.hpp"

namespace kv {

// Rounds the inside of every turn of a contour, as a tool of the radius leaves it, and drops the elements that the tool
// cannot reach. Shorter arcs than the minimum are not made. The error is 0, or 8 with the contour unchanged.
int fillet_inside_corners(tdrawing_object& contour, double radius, double minimum_arc_length);

}  // namespace kv
