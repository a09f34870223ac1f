#include "companions/vectorizer/tracing/image_tools.hpp"

#include <algorithm>
#include <span>

namespace kv {
namespace {

std::span<std::uint32_t> row_of(tbitmap& image, int y) {
  const auto width = static_cast<std::size_t>(image.width);
  return std::span(image.pixels).subspan(y * width, width);
}

// 1 for each white pixel of a row, and for the place behind its end.
std::vector<std::uint8_t> whites_of(tbitmap& image, int y) {
  std::vector<std::uint8_t> whites(image.width + 1, 1);
  if (y < image.height)
    std::ranges::transform(row_of(image, y), whites.begin(), [](std::uint32_t pixel) { return pixel == white_pixel; });
  return whites;
}

}  // namespace

void clean_image(tbitmap& image) {
  constexpr int first = 2, tie = 4;
  auto above = whites_of(image, first - 1), here = whites_of(image, first);
  for (int y = first; y < image.height; ++y) {
    auto below = whites_of(image, y + 1);
    const auto row = row_of(image, y);
    for (int x = first; x < image.width; ++x) {
      const int whites =
          above[x - 1] + above[x] + above[x + 1] + here[x - 1] + here[x + 1] + below[x - 1] + below[x] + below[x + 1];
      if (whites == tie) continue;
      here[x] = whites > tie;
      row[x] = whites > tie ? white_pixel : black_pixel;
    }
    above = std::move(here);
    here = std::move(below);
  }
}

void mirror_left_right(tbitmap& image) {
  for (int y = 0; y < image.height; ++y) std::ranges::reverse(row_of(image, y));
}

void mirror_top_bottom(tbitmap& image) {
  for (int y = 0; y < image.height / 2; ++y)
    std::ranges::swap_ranges(row_of(image, y), row_of(image, image.height - 1 - y));
}

void invert_colours(tbitmap& image) {
  for (std::uint32_t& pixel : image.pixels) pixel ^= white_pixel;
}

void paint_square(tbitmap& image, tscreen_point top_left, int side, std::uint32_t pixel) {
  for (int y = std::max(top_left.y, 0); y < std::min(top_left.y + side, image.height); ++y)
    for (int x = std::max(top_left.x, 0); x < std::min(top_left.x + side, image.width); ++x)
      row_of(image, y)[x] = pixel;
}

}  // namespace kv
