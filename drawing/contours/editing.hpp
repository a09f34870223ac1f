#pragma once
// Operations that reshape one contour: an object whose elements follow each other, end to start.
#include "drawing/view/view.hpp"

#include <vector>

namespace kv {

// The contour runs the other way; the sides on which a tool keeps to it stay as they are named.
void reverse_contour(tdrawing_object& contour);

struct tplace_on_contour {
  int error = 0;  // 408 for a length that reaches the end of the contour
  tpoint point{no_value, no_value};
  int element_index = 0;
};
// The place so far from the start of a contour, or from its end. Elements that close corners (flag_joint) don't count.
tplace_on_contour point_along_contour(const tdrawing_object& contour, double length, bool from_end);

// Adds the chords that keep within the tolerance of an arc, with its colour, marks and path attributes.
void append_chords(std::vector<telement>& elements, const telement& arc, double tolerance);
// Chords within the tolerance take the place of arcs. 0, or 8 with the contour unchanged.
int arcs_to_lines(tdrawing_object& contour, double chord_tolerance);

}  // namespace kv
