#pragma once
// The way of a pen, as points with their directions.
#include "common/records/telement.hpp"
#include "drawing/text/outline_font.hpp"

#include <vector>

namespace kv {

struct tpen_point {
  tpoint point;
  tpoint direction;       // of length 1
  bool straight = false;  // on to the next point
};
using tpen_path = std::vector<tpen_point>;

double length_of(const tpoint& way);
double length_of(const tpen_path& path);
bool is_ring(const tpen_path& path);
void reverse(tpen_path& path);
// Leaves out the points between the ends of what is straight.
void straighten(tpen_path& path);
// A move, then segments and arcs.
void append_strokes(const tpen_path& path, std::vector<telement>& strokes);

// Points along a closed outline. Both ends of every part are there, since a corner has two directions.
tpen_path points_along(const tcontour& contour);

}  // namespace kv
