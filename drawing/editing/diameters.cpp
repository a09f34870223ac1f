#include "drawing/editing/diameters.hpp"

#include "common/text/expression.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

namespace {
bool among(const tdiameters& ranges, double diameter) {
  constexpr double tolerance = 0.01;
  return std::ranges::any_of(ranges, [&](const tdiameter_range& range) {
    return diameter + tolerance >= range.low && diameter - tolerance <= range.high;
  });
}
}  // namespace

std::optional<tdiameters> read_diameters(std::string_view text, double unit) {
  tdiameters ranges;
  while (!text.empty()) {
    const std::string_view part = text.substr(0, text.find(','));
    text.remove_prefix(std::min(text.size(), part.size() + 1));
    const std::size_t dots = part.find("..");
    const auto low = text_to_real(part.substr(0, dots));
    const auto high = dots == std::string_view::npos ? low : text_to_real(part.substr(dots + 2));
    if (!low || !high) return std::nullopt;
    ranges.push_back({*low * unit, *high * unit});
  }
  return ranges;
}

void select_circles_by_diameter(tdocument& document, const tdiameters& wanted, const tdiameters& exceptions,
                                telement_kinds kinds) {
  tdrawing_object& construction = document.construction();
  for (int i = 1; i <= construction.element_count(); ++i) {
    telement element = construction.get_element(i);
    if (!kinds.contains(element.kind())) continue;
    const double diameter = 2 * std::abs(element.arc().radius);
    if (among(wanted, diameter)) select_element(element);
    if (among(exceptions, diameter)) unselect_element(element);
    construction.put_element(i, element);
  }
}

}  // namespace kv
