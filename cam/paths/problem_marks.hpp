#pragma once
// Circles that show the operator where a tool path has a problem. They stand in the construction object, from which
// purge_second_marked_construction() takes them away.
#include "drawing/document/object.hpp"

namespace kv {

void mark_problem(tdrawing_object& markers, const tpoint& centre, double radius);
// A tenth wider than the circle through the corners of the box.
void mark_problem(tdrawing_object& markers, const tbox& box);
void mark_open_ends(tdrawing_object& markers, const tdrawing_object& contour);

}  // namespace kv
