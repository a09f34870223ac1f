#pragma once
// Contours: objects whose elements follow each other, end to start. Whether one is closed and which way it winds, where
// it starts, and elements that continue each other.
#include "drawing/document/object.hpp"

#include <span>

namespace kv {

class tdocument;

enum class twinding {
  ignored,  // 1 = closed
  sign,     // 1 = counter-clockwise, -1 = clockwise, 0 = as much to one side as to the other
  exact,    // 1 and -1 only for a contour that turns once, -2 = closed with another winding, such as a figure eight
};
// 0 = open. A single element, even a whole circle, is no closed contour.
int is_closed_contour(std::span<const telement> contour, twinding winding = twinding::ignored);
inline int is_closed_contour(const tdrawing_object& contour, twinding winding = twinding::ignored) {
  return is_closed_contour(contour.elements(), winding);
}

// Moves the start of a closed contour to a point on one of its elements, which is cut there; with `merge` the elements
// that met at the old start become one when they continue each other. 0, 320 when the contour is not closed, or 8 when
// the memory does not suffice; after an error nothing has changed.
int set_contour_start(tdrawing_object& contour, const tpoint& point, int element_index, bool merge);

// Merges element i into the one before it when the two continue each other: segments on one line, arcs of one circle
// that don't close it. True when they are one now.
bool merge_with_previous(tdrawing_object& contour, int i);
// The same for every element from the second on.
void merge_contour(tdrawing_object& contour);
// The same outside an object: the first takes in the second.
bool merge_elements(telement& first, const telement& second);
bool merge_segments(tsegment& first, const tsegment& second);
bool merge_arcs(tarc& first, const tarc& second);

}  // namespace kv
