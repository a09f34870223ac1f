#include "post/contour/sheet/sheet.hpp"

#include "common/geometry/box_tree.hpp"
#include "common/geometry/elements.hpp"
#include "common/geometry/intersections.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <set>
#include <utility>

namespace kv {
namespace {

tpoint place_of(const tsheet& sheet, const tpoint& first, int column, int row) {
  const double row_step = sheet.staggered ? sheet.step.y / 2 : sheet.step.y;
  const double shift = sheet.staggered && row % 2 == 1 ? sheet.step.x / 2 : 0;
  return {column * sheet.step.x + first.x + shift, row * row_step + first.y};
}

constexpr double touching = 0.0005;

// From a part to the others, each way once. The ends of the first two rows have all that there are: only every other
// row may be shifted.
std::vector<tpoint> ways_between_parts(const tsheet& sheet) {
  const std::vector<tpoint> places = sheet_places(sheet, {.from_other_side = true}, {});
  if (places.empty()) return {};
  const auto count = places.size(), columns = static_cast<std::size_t>(sheet.columns);
  std::set<std::pair<std::int64_t, std::int64_t>> known;
  std::vector<tpoint> ways;
  for (const std::size_t from : {std::size_t{0}, columns - 1, columns, 2 * columns - 1})
    for (std::size_t to = from + 1; to < count; ++to)
      if (const tpoint way = places[to] - places[from];
          known.emplace(std::llround(way.x / touching), std::llround(way.y / touching)).second)
        ways.push_back(way);
  return ways;
}

}  // namespace

std::vector<tpoint> sheet_places(const tsheet& sheet, const tsheet_order& order, const tpoint& first) {
  const int runs = order.by_columns ? sheet.columns : sheet.rows, parts = order.by_columns ? sheet.rows : sheet.columns;
  const bool counts_down = order.by_columns == order.from_other_side;
  std::vector<tpoint> places;
  for (int i = 0; i < runs && parts > 0; ++i) {
    const int run = counts_down ? runs - 1 - i : i;
    const bool back = order.first_run_back != (order.alternates && i % 2 == 1);
    for (int k = 0; k < parts; ++k) {
      const int part = back ? parts - 1 - k : k;
      places.push_back(order.by_columns ? place_of(sheet, first, run, part) : place_of(sheet, first, part, run));
    }
  }
  return places;
}

bool parts_meet(const tsheet& sheet, std::span<const telement> cuts) {
  struct tcut {
    telement element;
    tbox box;
  };
  std::vector<tcut> pieces;
  tbox whole;
  for (const telement& cut : cuts) {
    pieces.push_back({cut, widened(element_bounds(cut), touching)});
    extend_bounding_box(whole, pieces.back().box);
  }
  const tbox_tree tree(pieces);
  auto meets_one_at = [&](const tpoint& way) {
    if (boxes_disjoint(whole, shifted(whole, way))) return false;
    for (auto [element, box] : pieces) {
      box = shifted(box, way);
      shift_element(element, way);
      for (std::size_t i = 0; (i = tree.next(box, i)) < pieces.size(); ++i)
        if (const auto closest = closest_points(element, pieces[i].element); closest && closest->distance <= touching)
          return true;
    }
    return false;
  };
  return std::ranges::any_of(ways_between_parts(sheet), meets_one_at);
}

}  // namespace kv
