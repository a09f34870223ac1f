#pragma once
// Tool paths at a distance from a contour.
#include "drawing/document/object.hpp"

#include <span>
#include <vector>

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

// A path beside a contour, and what is known of it.
struct tpath_beside {
  std::vector<telement> elements;  // selected; each has the attributes of the one that it runs beside
  bool cut_off = false;            // a loop that was cut out of another path
  bool opposite = false;           // winds the other way than its contour
};
struct toffset {
  std::vector<tpath_beside> paths;  // in the order in which they were found
  bool too_small = false;           // the contour is plainly narrower than the tool, so that nothing was tried
};
// The paths to the right of a contour's direction for a positive distance, to the left for a negative one; a closed
// contour may have several. In a slot that is just as wide as the tool, a path runs there and back.
toffset offset_contour(std::span<const telement> contour, double distance, const toffset_options& options = {});

// The same as new paths "Trajetoria 2" and "UNDERCUT" at the end of the document. The last one is answered, and null
// when there is none: with geo_error 256 when nothing is left, 8 when the memory does not suffice, and as it was when
// the contour is plainly too small. The contour's elements are selected no longer. Parameters of each path: 4 = id of
// the contour (int32), 2 = as the contour's, 1 = keep_opposite_loops, negated where the path winds the other way.
tdrawing_object* offset_path(tdocument& document, tdrawing_object& contour, double distance,
                             const toffset_options& options = {});

}  // namespace kv
