#include "drawing/contours/end_grid.hpp"

#include <cmath>

namespace kv {

// A circle of the radius `reach` lies in up to two columns and two rows.
tend_grid::tend_grid(double reach) : reach_(reach), size_(std::max(2.001 * reach, 1e-6)) {}

std::size_t tend_grid::thash::operator()(const tcell& cell) const {
  const auto x = static_cast<std::uint64_t>(cell.x), y = static_cast<std::uint64_t>(cell.y);
  const std::uint64_t mixed = (x * 0x9E3779B97F4A7C15u + y) * 0xC2B2AE3D27D4EB4Fu;
  return static_cast<std::size_t>(mixed ^ (mixed >> 32));
}

tend_grid::tcell tend_grid::cell_of(const tpoint& place) const {
  // What no integer can number, such as a place that is not a number, shares one cell.
  auto number = [&](double value) {
    constexpr double most = 9e18;
    const double cell = std::floor(value / size_);
    return std::abs(cell) < most ? static_cast<std::int64_t>(cell) : 0;
  };
  return {number(place.x), number(place.y)};
}

void tend_grid::add(int element, const tpoint& place) {
  telements& cell = cells_[cell_of(place)];
  if (cell.empty() || cell.back() != element) cell.push_back(element);
}

void tend_grid::remove(int element, const tpoint& place) {
  const auto cell = cells_.find(cell_of(place));
  if (cell == cells_.end()) return;
  const auto entry = std::ranges::lower_bound(cell->second, element);
  if (entry != cell->second.end() && *entry == element) cell->second.erase(entry);
}

std::array<const tend_grid::telements*, 4> tend_grid::around(const tpoint& point) const {
  const tcell low = cell_of({point.x - reach_, point.y - reach_}), high = cell_of({point.x + reach_, point.y + reach_});
  std::array<const telements*, 4> found{};
  auto look = [&](std::size_t slot, const tcell& cell) {
    const auto entry = cells_.find(cell);
    if (entry != cells_.end()) found[slot] = &entry->second;
  };
  look(0, low);
  if (high.x != low.x) look(1, {high.x, low.y});
  if (high.y != low.y) look(2, {low.x, high.y});
  if (high.x != low.x && high.y != low.y) look(3, high);
  return found;
}

}  // namespace kv
