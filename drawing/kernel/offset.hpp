#pragma once
// Tool paths at a distance from a contour.
#include "drawing/document/object.hpp"

namespace kv {

class tdocument;

struct toffset_options {
  // An open path loses the loops that it makes within so many elements; 0 = within the whole path.
  int loop_window = 0;
  // A closed contour gives the paths that wind the other way, too, such as the inside of a pocket whose mouth closes.
  bool keep_opposite_loops = false;
  bool arc_corners = true;  // around outer corners; else the elements are extended until they meet
  bool keep_level = false;  // on the contour's layer
};

// New paths "Trajetoria 2" and "UNDERCUT" at the end of the document, to the right of the contour's direction for a
// positive distance, to the left for a negative one. A closed contour may give several; the last one is answered, and
// null when there is none: with geo_error 256 when nothing is left, 8 when the memory does not suffice, and as it was
// when the contour is plainly too small. In a slot that is just as wide as the tool, a path runs there and back. The
// paths' elements are selected, the contour's are no longer. Parameters of each path: 4 = id of the contour (int32), 2
// = as the contour's, 1 = keep_opposite_loops, negated where the path winds the other way.
tdrawing_object* offset_path(tdocument& document, tdrawing_object& contour, double distance,
                             const toffset_options& options = {});

}  // namespace kv
