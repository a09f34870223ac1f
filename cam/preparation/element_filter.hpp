#pragma once
// Takes out of the construction what imported drawings often hold: tiny elements, and those that lie on others.
#include "drawing/view/view.hpp"

namespace kv {

struct tfiltering {
  double max_length = 0;       // what is shorter goes
  bool selected_only = false;  // of overlaps; small elements go selected or not
  bool overlaps = false, small = false;
};
// Of two equal elements the first stays; of two that overlap in part the second is cut. The status dialog shows the
// progress in its items 101 (small) and 103 (overlaps), and how many were found in 102 and 104. 0, or 8 when the memory
// does not suffice for the overlaps.
int filter_elements(tgraphic_view& view, const tfiltering& filtering);

}  // namespace kv
