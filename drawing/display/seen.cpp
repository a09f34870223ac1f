#include "drawing/display/seen.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <tuple>

namespace kv {
namespace {

// Halves the turn until a part is out of sight or has but a few chords.
class tsearch_for_chords {
 public:
  tsearch_for_chords(const tstroke& turn, double count, const topengl_view& view)
      : turn_(turn), view_(view), count_(count), step_(std::abs(turn.sweep) / count) {}

  void look_at(double first, double end) {
    constexpr double few = 4, line_width = 8;  // the latter in pixels
    const tplace from = corner(first), to = corner(end);
    const tpoint both = from.point + to.point;
    if (!std::isfinite(both.x) || !std::isfinite(both.y) || corners_ > most_corners) return;
    tspace_box box;
    extend(box, from);
    extend(box, to);
    // So far, at the most, the turn leaves the straight way between the two.
    const double sweep = (end - first) * step_, bulge = turn_.radius * sweep * sweep / 8;
    if (!may_be_seen(box, bulge + line_width / view_.pixels_per_unit_x, view_)) return;
    if (end - first > few) {
      const double middle = std::floor((first + end) / 2);
      look_at(first, middle);
      return look_at(middle, end);
    }
    if (found.empty() || found.back().chords_before + static_cast<double>(found.back().corners.size() - 1) != first)
      found.push_back({first, {from}});
    for (double next = first + 1; next <= end; ++next) found.back().corners.push_back(corner(next));
    corners_ += end - first;
  }

  std::vector<tseen_stretch> found;

 private:
  static constexpr double most_corners = 100000;  // a damaged turn may stay in one place all the way round

  tplace corner(double number) const { return point_of_turn(turn_, number / count_); }

  const tstroke& turn_;
  const topengl_view& view_;
  const double count_, step_;
  double corners_ = 0;
};

}  // namespace

void extend(tspace_box& box, const tplace& place, double reach) {
  const auto& [x, y] = place.point;
  box.flat = {std::min(box.flat.xmin, x - reach), std::min(box.flat.ymin, y - reach),
              std::max(box.flat.xmax, x + reach), std::max(box.flat.ymax, y + reach)};
  box.low = std::min(box.low, double{place.z});
  box.high = std::max(box.high, double{place.z});
}

bool may_be_seen(const tspace_box& box, double reach, const topengl_view& view) {
  const auto& x_row = view.matrix[0];
  const auto& y_row = view.matrix[1];
  // The nearest and the farthest that any corner comes along a direction of the screen.
  auto overlaps = [&](const std::array<float, 3>& row, double start, double span) {
    double low = 0, high = 0;
    for (const auto& [factor, from, to] :
         {std::tuple(row[0], box.flat.xmin, box.flat.xmax), std::tuple(row[1], box.flat.ymin, box.flat.ymax),
          std::tuple(row[2], box.low, box.high)}) {
      low += std::min(factor * from, factor * to);
      high += std::max(factor * from, factor * to);
    }
    return high + reach >= start && low - reach <= start + span;
  };
  return overlaps(x_row, view.xmin, view.size.width / view.pixels_per_unit_x) &&
         overlaps(y_row, view.ymin, view.size.height / view.pixels_per_unit_y);
}

std::vector<tseen_stretch> seen_stretches(const tstroke& turn, double pixels_per_unit, const topengl_view& view) {
  const double count = chord_count(turn, pixels_per_unit);
  tsearch_for_chords search(turn, count, view);
  search.look_at(0, count);
  return std::move(search.found);
}

}  // namespace kv
