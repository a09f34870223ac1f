#pragma once
// Operations that reshape one contour: an object whose elements follow each other, end to start.
#include "drawing/view.hpp"

namespace kv {

// The contour runs the other way; the sides on which a tool keeps to it stay as they are named. 0 or 8.
int reverse_contour(tdocument& document, tdrawing_object& contour, bool with_undo);

}  // namespace kv
