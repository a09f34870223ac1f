#include "drawing/screen/draw_to_bitmap.hpp"

#include "drawing/document/within_memory.hpp"

namespace kv {

std::optional<tbitmap> draw_to_bitmap(tgraphics_device& device, const tpicture_options& options, tpixels size) {
  if (size.width <= 0 || size.height <= 0) return {};
  tbitmap bitmap{size.width, size.height, {}};
  auto draw = [&] {
    bitmap.pixels.resize(static_cast<std::size_t>(size.width) * static_cast<std::size_t>(size.height));
    draw_picture(device, options, *make_canvas(bitmap));
  };
  if (!within_memory(draw)) return {};
  return bitmap;
}

}  // namespace kv
