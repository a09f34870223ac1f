#pragma once
// Fewer and smoother points of traced outlines, with their corners marked.
#include "companions/vectorizer/tracing/points.hpp"

namespace kv {

// `detail` is the smallest that shall be kept, in pixels. A closed figure begins at a corner, if it has one.
tpoint_list filter_points(const tpoint_list& traced, double detail);

// So many points in a row decide whether the middle one is a corner.
int corner_window(double detail);

}  // namespace kv
