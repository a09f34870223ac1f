#pragma once
#include "drawing/display/page.hpp"

#include <optional>

namespace kv {

// The drawing as a bitmap: for previews, for the clipboard. None when there is no memory for it.
std::optional<tbitmap> draw_to_bitmap(tgraphics_device& device, const tpicture_options& options, tpixels size);

}  // namespace kv
