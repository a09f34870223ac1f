#pragma once
// Places and sizes on a screen, a page or a bitmap, in device pixels. y grows downwards.
#include <cstdint>

namespace kv {

struct tpixels {
  int width = 0, height = 0;
  friend bool operator==(const tpixels&, const tpixels&) = default;
};

struct tscreen_point {
  std::int32_t x = 0, y = 0;
  friend bool operator==(const tscreen_point&, const tscreen_point&) = default;
};

// Right and bottom are the first pixels outside.
struct tscreen_box {
  int left = 0, top = 0, right = 0, bottom = 0;
  friend bool operator==(const tscreen_box&, const tscreen_box&) = default;
};

// Colours are 0x00BBGGRR.
using tcolour = std::uint32_t;
constexpr tcolour make_colour(unsigned red, unsigned green, unsigned blue) { return red | green << 8 | blue << 16; }
// The same in a bitmap, 0x00RRGGBB; and back.
constexpr std::uint32_t pixel_of(tcolour colour) {
  return (colour & 0xFF) << 16 | (colour & 0xFF00) | (colour >> 16 & 0xFF);
}

}  // namespace kv
