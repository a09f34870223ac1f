#pragma once
// Where an inclined wire passes another plane: beside its path.
#include "cam/wire/chain.hpp"

namespace kv {

// Whether an arc and its neighbour, in the order of travel, are tangent enough to lean together: to 0.4 degrees.
bool is_tangent(const telement& earlier, const telement& later);

// To the right of the path.
double taper_offset(double taper_angle, double nominal_plane, double inclined_plane);

struct ttaper_image {
  int error = 0;    // 397: an arc meets its neighbour with a kink
  int warning = 0;  // 1256: an arc has passed through its centre
  tmoves moves;
};
// Both are marked; the circles around arcs have at least the radius given. The joint between the last and the first
// move is neither checked nor closed.
ttaper_image edm_taper_image(const tmoves& path, double offset, tdrawing_object& markers, double mark_radius);

// A new contour, "Trajetoria", from the image of a path: without leads and stop points, and with its gaps bridged. Null
// when there is nothing to make it of, or the memory does not suffice.
tdrawing_object* extract_image_contour(tdocument& document, const tdrawing_object& image);

// Each end by its own distance to the right.
telement move_segment_sideways(telement segment, double at_start, double at_end);
// About the same centre, and on the other side of it when the offset is larger than an inner radius.
telement conic_arc(telement arc, double offset);

// Cuts or extends two moves to where they meet next to their joint; without such a place they stay. Between two
// segments a lead gives way, and the other stays.
void join_moves(telement& earlier, telement& later);

}  // namespace kv
