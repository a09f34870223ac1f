#pragma once
// A picture in memory that knows where it has changed, and the pixels that lines and polygons cover. Places are those
// that tcamera::seen gives.
#include "platform/base/bitmap.hpp"
#include "platform/gui/pixels.hpp"
#include "shell/simulator/player/motion.hpp"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>
#include <vector>

namespace kv {

inline bool is_empty(const tscreen_box& box) { return box.left >= box.right || box.top >= box.bottom; }
tscreen_box united(const tscreen_box& a, const tscreen_box& b);

// The first of so many pixels that doesn't lie before the place.
inline int first_pixel(double place, int count) {
  return place > 0 ? static_cast<int>(std::ceil(std::min<double>(place, count))) : 0;
}
// None outside the picture.
std::optional<tscreen_point> pixel_at(const tspot& place, tpixels size);
// The pixels of a picture within the bounds of some places.
tscreen_box pixels_within(std::span<const tspot> places, tpixels size);

// Where a row enters and leaves a polygon, in turn from the left; z is the depth there.
void cross_row(std::span<const tspot> polygon, int row, std::vector<tspot>& crossings);

// Calls `run(row, first, behind_last)` for all pixels inside a polygon.
template <class Run>
void fill_polygon(std::span<const tspot> polygon, tpixels size, Run run) {
  const tscreen_box box = pixels_within(polygon, size);
  if (is_empty(box)) return;
  std::vector<tspot> crossings;
  for (int row = box.top; row < box.bottom; ++row) {
    cross_row(polygon, row, crossings);
    for (std::size_t i = 1; i < crossings.size(); i += 2)
      run(row, first_pixel(crossings[i - 1].x, size.width), first_pixel(crossings[i].x, size.width));
  }
}

class tdrawn_frame {
 public:
  tdrawn_frame(tpixels size, std::uint32_t pixel, int line_width = 1);

  const tbitmap& bitmap() const { return bitmap_; }
  std::uint32_t& at(int x, int y) { return bitmap_.pixels[static_cast<std::size_t>(y) * bitmap_.width + x]; }
  void draw_line(const tspot& from, const tspot& to, tcolour colour, bool dashed = false);

  // Whoever writes pixels tells where.
  void touch(const tscreen_box& box) { changed_ = united(changed_, box); }
  tscreen_box take_changes();

 private:
  tbitmap bitmap_;
  tscreen_box changed_;
  int line_width_;
};

}  // namespace kv
