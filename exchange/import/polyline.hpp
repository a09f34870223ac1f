#pragma once
// The pieces of a polyline.
#include "common/records/telement.hpp"

#include <optional>

namespace kv {

// From one vertex to the next. The bulge is the tangent of a quarter of the arc's angle: 0 is straight, 1 a half circle
// counter-clockwise. None between vertices that coincide.
std::optional<telement> polyline_piece(const tpoint& from, const tpoint& to, double bulge);

}  // namespace kv
