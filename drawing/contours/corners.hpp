#pragma once
// Fillets and chamfers. A positive size is the radius of a fillet, a negative one the length that a chamfer takes off
// each element.
#include "drawing/view/view.hpp"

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

// Every corner of a contour, but for smooth joints. The error is 256
// or 8, with the contour unchanged, or 296 when some corners have no room: those are marked, the others done.
int contour_edit_at_intersection(tgraphic_view& view, tdrawing_object& contour, double size);

}  // namespace kv
