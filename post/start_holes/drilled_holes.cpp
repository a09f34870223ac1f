#include "post/start_holes/drilled_holes.hpp"

#include "common/geometry/foundations.hpp"
#include "post/engine/number_text.hpp"

#include <algorithm>

namespace kv {
namespace {

constexpr double same_hole = 0.1;

std::int64_t square_at(int column, int row) { return column * (std::int64_t{1} << 32) + row; }

}  // namespace

bool tdrilled_holes::add(const tpoint& hole) {
  auto is_same = [&](const auto& earlier) { return is_shorter(point_distance(earlier.second, hole), same_hole); };
  const int last_column = whole_number(hole.x + same_hole), last_row = whole_number(hole.y + same_hole);
  for (int column = whole_number(hole.x - same_hole); column <= last_column; ++column)
    for (int row = whole_number(hole.y - same_hole); row <= last_row; ++row) {
      const auto [first, end] = by_square_.equal_range(square_at(column, row));
      if (std::any_of(first, end, is_same)) return false;
    }
  by_square_.emplace(square_at(whole_number(hole.x), whole_number(hole.y)), hole);
  return true;
}

}  // namespace kv
