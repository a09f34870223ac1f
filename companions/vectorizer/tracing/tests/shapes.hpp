#pragma once
// Images for the tests of the vectorizer.
#include "companions/vectorizer/tracing/image_tools.hpp"

namespace kv {

template <class Is_black>
tbitmap image_of(int width, int height, Is_black is_black) {
  tbitmap image{width, height, {}};
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) image.pixels.push_back(is_black(x, y) ? black_pixel : white_pixel);
  return image;
}

// Black from (100, 50) to (300, 200).
inline tbitmap rectangle_image() {
  return image_of(400, 400, [](int x, int y) { return x >= 100 && x <= 300 && y >= 50 && y <= 200; });
}

}  // namespace kv
