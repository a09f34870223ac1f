#include "shell/simulator/pictures/frame.hpp"

#include <utility>

namespace kv {

tscreen_box united(const tscreen_box& a, const tscreen_box& b) {
  if (is_empty(a) || is_empty(b)) return is_empty(a) ? b : a;
  return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}

std::optional<tscreen_point> pixel_at(const tspot& place, tpixels size) {
  const double x = std::round(place.x), y = std::round(place.y);
  if (!(x >= 0 && x < size.width && y >= 0 && y < size.height)) return {};
  return tscreen_point{static_cast<int>(x), static_cast<int>(y)};
}

tscreen_box pixels_within(std::span<const tspot> places, tpixels size) {
  tbox box;
  for (const auto& [x, y, z] : places)
    box = {std::min(box.xmin, x), std::min(box.ymin, y), std::max(box.xmax, x), std::max(box.ymax, y)};
  return {first_pixel(box.xmin, size.width), first_pixel(box.ymin, size.height), first_pixel(box.xmax, size.width),
          first_pixel(box.ymax, size.height)};
}

void cross_row(std::span<const tspot> polygon, int row, std::vector<tspot>& crossings) {
  crossings.clear();
  const tspot* before = polygon.empty() ? nullptr : &polygon.back();
  for (const tspot& corner : polygon) {
    // Always from the top, so that neighbours meet to the last bit.
    const tspot &top = before->y < corner.y ? *before : corner, &bottom = before->y < corner.y ? corner : *before;
    if (top.y <= row && row < bottom.y) crossings.push_back(between(top, bottom, (row - top.y) / (bottom.y - top.y)));
    before = &corner;
  }
  std::ranges::sort(crossings, {}, &tspot::x);
}

tdrawn_frame::tdrawn_frame(tpixels size, std::uint32_t pixel, int line_width)
    : bitmap_{size.width, size.height,
              std::vector<std::uint32_t>(static_cast<std::size_t>(size.width) * size.height, pixel)},
      changed_{0, 0, size.width, size.height},
      line_width_(line_width) {}

tscreen_box tdrawn_frame::take_changes() { return std::exchange(changed_, {}); }

void tdrawn_frame::draw_line(const tspot& from, const tspot& to, tcolour colour, bool dashed) {
  const bool steep = std::abs(to.y - from.y) > std::abs(to.x - from.x);
  // x runs along the longer side. Dashes keep to the picture, so that the steps of a move make one line.
  tpoint a = steep ? tpoint{from.y, from.x} : from.point(), b = steep ? tpoint{to.y, to.x} : to.point();
  if (a.x > b.x) std::swap(a, b);
  const int length = steep ? bitmap_.height : bitmap_.width, breadth = steep ? bitmap_.width : bitmap_.height;
  for (int along = first_pixel(a.x - 0.5, length), end = first_pixel(b.x + 0.5, length); along < end; ++along) {
    if (dashed && along / (3 * line_width_) % 3 == 2) continue;
    const double part = b.x > a.x ? std::clamp((along - a.x) / (b.x - a.x), 0.0, 1.0) : 0;
    const double middle = std::lerp(a.y, b.y, part), half = line_width_ / 2.0;
    for (int across = first_pixel(middle - half, breadth); across < first_pixel(middle + half, breadth); ++across) {
      const int x = steep ? across : along, y = steep ? along : across;
      at(x, y) = pixel_of(colour);
      touch({x, y, x + 1, y + 1});
    }
  }
}

}  // namespace kv
