#pragma once
// Points inside a path at which the machine stops, so that the part or the core can be held. What follows the first is
// the support. Both functions change the path and its second object, or neither, and pass on the error of a chain.
#include "drawing/document/document.hpp"

namespace kv {

// On element k of the path or of its second object; the other is split at the same share. 306 where that is no segment
// or arc, 329 for a point beside it, 377 on a lead, 280 where there is one already.
int edm_stop_point(tdocument& document, tdrawing_object& object, int k, const tpoint& point);
// So far before the end of the contour; 408 when that isn't so long.
int edm_stop_point_before_end(tdocument& document, tdrawing_object& path, double distance);
// What was split stays so. In the path its later piece gets this mark, by which taper edits know both as one wall.
inline constexpr std::uint16_t flag_continued = 0x100;
int remove_stop_points(tdocument& document, tdrawing_object& path);

}  // namespace kv
