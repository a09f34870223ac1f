#pragma once
// An operation is made anew from copies of its contours, which stay as they were when the drawing changes.
#include "drawing/document/document.hpp"

namespace kv {

// Whether a contour of the drawing, shown or hidden, is still the same as a copy: its elements in either direction,
// each with its own allowances. What is marked doesn't count.
bool has_contour_of(const tdocument& drawing, const tdrawing_object& copy);

// Whether two operations that keep these copies have turned the same surface: a line of one contour, chosen for both,
// that runs more along the spindle than across it.
bool share_a_surface(const tdrawing_object& copy, const tdrawing_object& other);

}  // namespace kv
