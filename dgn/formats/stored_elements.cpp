#include "dgn/formats/stored_elements.hpp"

#include <algorithm>
#include <numbers>
#include <utility>

namespace kv::dgn {

namespace {

void take_origin_off(tdesign_element& element, const tvector& origin) {
  auto shift = [&](tvector& point) {
    for (int axis = 0; axis < (element.three_d ? 3 : 2); ++axis) point[axis] -= origin[axis];
  };
  if (auto* points = std::get_if<tpoints>(&element.data)) std::ranges::for_each(*points, shift);
  if (auto* round = std::get_if<tellipse>(&element.data)) shift(round->centre);
  if (auto* bent = std::get_if<tspline>(&element.data)) std::ranges::for_each(bent->poles, shift);
  if (auto* shared = std::get_if<tshared_cell>(&element.data)) shift(shared->origin);
}

// The first two and the last two points of a curve only steer its ends.
void drop_steering_points(tpoints& points) {
  points = points.size() > 4 ? tpoints(points.begin() + 2, points.end() - 2) : tpoints();
}

void finish(tdesign_element& element, const tvector& origin) {
  if (auto* points = std::get_if<tpoints>(&element.data); points && element.type == curve)
    drop_steering_points(*points);
  if (auto* round = std::get_if<tellipse>(&element.data); round && round->sweep == 0)
    round->sweep = 2 * std::numbers::pi;
  take_origin_off(element, origin);
}

}  // namespace

void trow::expect(std::size_t more) {
  const std::size_t needed = std::min(elements.size() + more, most_elements);
  if (needed > elements.capacity()) elements.reserve(std::max(needed, 2 * elements.size()));
}

std::span<tstored_element> trow::components_of(std::size_t header) {
  const auto rest = std::span(elements).subspan(header + 1);
  return rest.first(std::min(rest.size(), elements[header].components));
}

void hand_over(trow row, const tvector& global_origin, tdesign& design) {
  struct topen_header {
    std::size_t place, stored_end;
  };
  std::vector<topen_header> open;
  std::vector<tdesign_element>& kept = design.elements;
  kept.reserve(kept.size() + row.elements.size());
  for (std::size_t next = 0; next < row.elements.size();) {
    tstored_element& stored = row.elements[next];
    std::size_t end = next + 1 + row.components_of(next).size();
    if (!open.empty()) end = std::min(end, open.back().stored_end);
    next = stored.left_out ? end : next + 1;
    if (!stored.left_out) {
      open.push_back({kept.size(), end});
      finish(kept.emplace_back(std::move(stored)), global_origin);
    }
    for (; !open.empty() && open.back().stored_end == next; open.pop_back())
      kept[open.back().place].components = kept.size() - open.back().place - 1;
  }
  if (design.error == 0) design.error = row.error;
}

}  // namespace kv::dgn
