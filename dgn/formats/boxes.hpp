#pragma once
// The box that a file stores for each element. Where programs write an element in different ways, it tells which.
#include "dgn/design.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

namespace kv::dgn {

struct tbox {
  static constexpr double far = std::numeric_limits<double>::infinity();
  tvector low{far, far, far}, high{-far, -far, -far};

  // Boxes are whole numbers, and are made from chords.
  double tolerance(int axes) const {
    double size = 0;
    for (int axis = 0; axis < axes; ++axis) size = std::max(size, high[axis] - low[axis]);
    return 2 + 0.005 * size;
  }

  bool holds(const tvector& point, int axes) const {
    const double margin = tolerance(axes);
    for (int axis = 0; axis < axes; ++axis)
      if (!(point[axis] >= low[axis] - margin && point[axis] <= high[axis] + margin)) return false;
    return true;
  }

  // How far the worst side is from the points' own box.
  double misfit(const tpoints& points, int axes) const {
    double worst = 0;
    for (int axis = 0; axis < axes; ++axis) {
      double least = far, most = -far;
      for (const tvector& point : points) {
        if (std::isnan(point[axis])) return far;
        least = std::min(least, point[axis]);
        most = std::max(most, point[axis]);
      }
      worst = std::max({worst, std::abs(least - low[axis]), std::abs(most - high[axis])});
    }
    return worst;
  }
};

}  // namespace kv::dgn
