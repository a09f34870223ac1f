#pragma once
// An operation is made anew from copies of its contours, which stay as they were when the drawing changes.
#include "drawing/document/document.hpp"

#include <vector>

namespace kv {

// Whether a contour of the drawing, shown or hidden, is still the same as a copy: its elements in either direction,
// each with its own allowances. What is marked doesn't count.
bool has_contour_of(const tdocument& drawing, const tdrawing_object& copy);

// The lines of one contour that were chosen for both of two operations which keep these copies.
std::vector<telement> shared_lines(const tdrawing_object& copy, const tdrawing_object& other);

}  // namespace kv
