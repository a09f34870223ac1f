#pragma once
// Where a small window stands that belongs to a large one, and whether a window can be seen.
#include "platform/gui/window.hpp"

namespace kv {

// At the right edge of its owner, so that the middle stays free. Before it is shown.
void place_at_edge(twindow& window, twindow& owner);
// The same, in the middle of its owner's lower edge.
void place_at_foot(twindow& window, twindow& owner);

bool is_minimised(twindow& window);

}  // namespace kv
