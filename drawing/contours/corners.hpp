#pragma once
// Fillets and chamfers. A positive size is the radius of a fillet, a negative one the length that a chamfer takes off
// each element.
#include "drawing/view/view.hpp"

#include <span>
#include <vector>

namespace kv {

// An element of the construction and where it was picked: on the side that stays.
struct tpicked_end {
  int element = 0;
  tpoint point;
};
// Cuts or extends two segments, arcs or circles of the construction to their corner, then rounds or chamfers it with a
// new last element; whole circles stay. The error is 256 without a size, 290 where nothing fits, 310 when nothing of an
// element is left, or 8; the drawing is unchanged then.
int contour_edit_at_intersection(tgraphic_view& view, const tpicked_end& first, const tpicked_end& second, double size);

// Every corner of a contour, but for smooth joints.
struct tedited_corners {
  std::vector<telement> contour;
  std::vector<tpoint> left;  // corners without room, which stay as they were
};
tedited_corners edit_corners(std::span<const telement> contour, double size);
// The same in a drawing. The error is 256 without a size or 8, with the contour unchanged, or 296 when corners are
// left, which are marked.
int contour_edit_at_intersection(tgraphic_view& view, tdrawing_object& contour, double size);

}  // namespace kv
