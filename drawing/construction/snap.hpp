#pragma once
// Picks in the drawing, and the points that the snap modes make of them.
#include "drawing/construction/items.hpp"
#include "drawing/view/view.hpp"

#include <optional>

namespace kv {

// What a click means, as the engine takes it: the snap point beside it, else the nearest element with the second one.
// None when there is none in reach.
std::optional<tinter_item> pick_item(tgraphic_view& view, const tpoint& click, tsnap_mode snap,
                                     const tpick_options& options);

// The point that a snap mode means by a pick. None without a mode, and where the two elements don't meet.
std::optional<tpoint> snap_point(tsnap_mode snap, const tinter_item& pick);

}  // namespace kv
