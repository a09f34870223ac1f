#pragma once
// A picture in memory.
#include "platform/base/path.hpp"
#include "platform/gui/pixels.hpp"

#include <cstddef>
#include <vector>

namespace kv {

struct tbitmap {
  tpixels size;
  std::vector<std::uint32_t> pixels;  // rows from the top, 0xFFBBGGRR

  tbitmap() = default;
  explicit tbitmap(tpixels bitmap_size, tcolour colour = 0)
      : size(bitmap_size),
        pixels(static_cast<std::size_t>(size.width) * static_cast<std::size_t>(size.height), 0xFF000000 | colour) {}

  tcolour colour_at(int x, int y) const {
    return pixels[static_cast<std::size_t>(y) * static_cast<std::size_t>(size.width) + static_cast<std::size_t>(x)] &
           0xFFFFFF;
  }
  friend bool operator==(const tbitmap&, const tbitmap&) = default;
};

// False when the file can't be written.
bool save_png(const tbitmap&, const tpath&);

}  // namespace kv
