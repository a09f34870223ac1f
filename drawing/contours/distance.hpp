#pragma once
#include "drawing/document/object.hpp"

#include <optional>

namespace kv {

struct telement_pair {
  double distance = 0;
  int on_a = 0, on_b = 0;   // elements
  tpoint point_a, point_b;  // nearest to each other
};
// The nearest elements of two contours, when they are no farther apart than the distance. Where a point of the first
// contour is as near as any other, it is taken.
std::optional<telement_pair> nearest_element_pair(const tdrawing_object& a, const tdrawing_object& b,
                                                  double max_distance, const std::optional<tpoint>& point = {});

}  // namespace kv
