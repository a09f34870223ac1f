#pragma once
// What rounds or cuts the corner between two elements, the first of which runs into it and the second out of it.
#include "common/records/telement.hpp"

#include <optional>

namespace kv {

// Where a circle touches a segment, arc or circle, or its extension; none for circles about one centre.
std::optional<tpoint> touching_point(const tcircle& circle, const telement& element);

// Both elements are cut where the piece begins and ends. Of several fillets the one closest to the reference point is
// taken. None, and both unchanged, when there is no room. A piece takes the colour of the first element; boxes are set.
std::optional<telement> fillet_corner(telement& first, telement& second, double radius, const tpoint& reference);
std::optional<telement> chamfer_corner(telement& first, telement& second, double length);

}  // namespace kv
