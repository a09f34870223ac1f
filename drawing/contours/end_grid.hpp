#pragma once
// The ends of numbered elements by their place, so that those near a point are found without looking at all others.
#include "common/records/plane_figures.hpp"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <unordered_map>
#include <vector>

namespace kv {

class tend_grid {
 public:
  // Nothing farther from a point than the reach will be asked for.
  explicit tend_grid(double reach);
  // Numbers are added in rising order; an element may be added at several places.
  void add(int element, const tpoint& place);
  void remove(int element, const tpoint& place);

  // Every element within reach of the point, and others near it; some more than once.
  template <class Visit>
  void for_each_near(const tpoint& point, Visit visit) const {
    for (const telements* cell : around(point))
      if (cell) std::ranges::for_each(*cell, visit);
  }
  // The first within reach that is accepted, counted from one element on, upwards or downwards and past either end of
  // the numbers 0 to count - 1; -1 when none is.
  template <class Accept>
  int first_near(const tpoint& point, int from, bool upwards, int count, Accept accept) const {
    int found = -1, fewest = count;
    for (const telements* cell : around(point)) {
      if (!cell) continue;
      const std::size_t size = cell->size();
      const auto place = static_cast<std::size_t>(std::ranges::lower_bound(*cell, from) - cell->begin());
      for (std::size_t k = 0; k < size; ++k) {
        const int element = (*cell)[(upwards ? place + k : place + size - 1 - k) % size];
        const int steps = (upwards ? element - from + count : from - element + count) % count;
        if (steps >= fewest) break;
        if (!accept(element)) continue;
        found = element;
        fewest = steps;
        break;
      }
    }
    return found;
  }

 private:
  struct tcell {
    std::int64_t x = 0, y = 0;
    friend bool operator==(const tcell&, const tcell&) = default;
  };
  struct thash {
    std::size_t operator()(const tcell& cell) const;
  };
  using telements = std::vector<int>;

  tcell cell_of(const tpoint& place) const;
  std::array<const telements*, 4> around(const tpoint& point) const;

  double reach_, size_;
  std::unordered_map<tcell, telements, thash> cells_;
};

}  // namespace kv
