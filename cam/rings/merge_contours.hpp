#pragma once
// Closed contours that cross each other become the contours of their joined outline.
#include "drawing/document/document.hpp"

#include <cstddef>
#include <vector>

namespace kv {

struct tmerging {
  // A new contour of this sense (1 counter-clockwise, -1 clockwise) is an island: 1 in byte 1 of its parameters.
  int direction = 0;
  bool keep_same_class = false;  // keep the holes that two contours of one sense enclose between them
  std::size_t first_index = 0;   // contours before it are left alone
};
struct tmerged {
  int error = 0;  // 326 when the crossings of a pair don't close, or 8; what was joined before stays
  bool joined = false;
};
// Pair by pair: two of one sense give the outline of both, of two senses what the second leaves of the first. Those
// that only touch stay apart. New paths "Trajetoria" take the place of the first in the list, and both are deleted.
tmerged merge_contours(tdocument& document, std::vector<tdrawing_object*>& contours, const tmerging& merging = {});

}  // namespace kv
