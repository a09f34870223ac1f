#pragma once
// What holds a punch, or the core of a die, until the last stretch is cut.
#include "drawing/document/document.hpp"

namespace kv {

inline constexpr int support_cut_away = 487;

// 0, or a warning: behind the first stop point of a closed contour the entry leaves less than half of what the stop
// point asks for, in the plane of either guide.
int check_support(tdrawing_object& path);

}  // namespace kv
