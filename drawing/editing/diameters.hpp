#pragma once
// Circles and arcs by their diameters.
#include "drawing/document/document.hpp"

#include <optional>
#include <string_view>
#include <vector>

namespace kv {

// Millimetres; both ends belong to it.
struct tdiameter_range {
  double low = 0, high = 0;
};
using tdiameters = std::vector<tdiameter_range>;

// "6, 8..10, 25/2" as an operator types it, in a unit of so many millimetres. None when a part is no expression.
std::optional<tdiameters> read_diameters(std::string_view text, double unit);

// Selects the construction's elements of these kinds whose diameter is among the wanted ones, to 0.01 mm, and deselects
// those among the exceptions. Nothing is drawn.
void select_circles_by_diameter(tdocument&, const tdiameters& wanted, const tdiameters& exceptions, telement_kinds);

}  // namespace kv
