#pragma once
#include "drawing/file/layout.hpp"
#include "drawing/view/view.hpp"

namespace kv {

// Links the objects that were read and builds again what a file doesn't hold: images, decorations, linking paths. What
// is left of incomplete objects goes.
void rebuild_drawing(tgraphic_view& view, const tdrawing_version& version);

}  // namespace kv
