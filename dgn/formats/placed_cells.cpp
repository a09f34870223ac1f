#include "dgn/formats/placed_cells.hpp"

#include "dgn/formats/splines.hpp"
#include "platform/base/faults.hpp"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <unordered_map>
#include <utility>

namespace kv::dgn {

namespace {

double dot(const tvector& a, const tvector& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }

tpoints points_around(const tellipse& round) {
  constexpr int steps = 16;
  const auto [first, second] = round.directions();
  const double sweep = round.sweep == 0 ? 2 * std::numbers::pi : round.sweep;
  tpoints points(steps + 1, round.centre);
  for (int step = 0; step <= steps; ++step) {
    const double t = round.start + sweep * step / steps;
    for (int axis = 0; axis < 3; ++axis)
      points[step][axis] += round.primary * std::cos(t) * first[axis] + round.secondary * std::sin(t) * second[axis];
  }
  return points;
}

// A placed cell in a definition has its own check; here the middle of its box stands for it.
tpoints points_on(const tstored_element& element) {
  if (const auto* round = std::get_if<tellipse>(&element.data)) return points_around(*round);
  if (const auto* bent = std::get_if<tspline>(&element.data)) return points_along(*bent);
  if (element.type == placed_cell) {
    const auto& [low, high] = element.box;
    return {{(low[0] + high[0]) / 2, (low[1] + high[1]) / 2, element.three_d ? (low[2] + high[2]) / 2 : 0}};
  }
  const auto* points = std::get_if<tpoints>(&element.data);
  if (!points || element.type == spline_poles) return {};
  if (element.type != curve) return *points;
  return points->size() > 4 ? tpoints(points->begin() + 2, points->end() - 2) : tpoints();
}

// Of a definition only the points that lie farthest in 27 directions, so that each check takes the same short time.
class toutline {
 public:
  explicit toutline(const tvector& origin) : origin_(origin) {}

  void add(const tvector& point) {
    constexpr double ways[] = {-1, 0, 1};
    const tvector from_origin{point[0] - origin_[0], point[1] - origin_[1], point[2] - origin_[2]};
    if (farthest_.empty()) farthest_.assign(27, from_origin);
    for (std::size_t i = 0; i < farthest_.size(); ++i) {
      const tvector direction{ways[i % 3], ways[i / 3 % 3], ways[i / 9]};
      if (dot(from_origin, direction) > dot(farthest_[i], direction)) farthest_[i] = from_origin;
    }
  }

  bool lies_in(const tbox& box, const tshared_cell& placed, int axes) const {
    return std::ranges::all_of(farthest_, [&](const tvector& point) {
      tvector landed = placed.origin;
      for (int axis = 0; axis < 3; ++axis) landed[axis] += dot(placed.matrix[axis], point);
      return box.holds(landed, axes);
    });
  }

 private:
  tvector origin_;
  tpoints farthest_;
};

using toutlines = std::unordered_map<std::string, toutline>;

// Of two definitions with one name the first counts.
toutlines outlines_of_definitions(trow& row) {
  toutlines outlines;
  std::vector<std::pair<toutline*, std::size_t>> open;  // with the place behind it
  for (std::size_t place = 0; place < row.elements.size(); place = row.behind(place)) {
    while (!open.empty() && place >= open.back().second) open.pop_back();
    const tstored_element& element = row.elements[place];
    if (element.left_out) continue;
    if (element.type == cell_definition) {
      const auto& definition = std::get<tshared_cell>(element.data);
      const auto [entry, first] = outlines.try_emplace(definition.name, definition.origin);
      open.emplace_back(first ? &entry->second : nullptr, place + 1 + element.components);
    } else if (!open.empty() && open.back().first) {
      for (const tvector& point : points_on(element)) open.back().first->add(point);
    }
  }
  return outlines;
}

// Bytes that are no matrix mostly read as one that shrinks the cell to a point, which any box holds.
bool has_a_size(const tshared_cell& placed) {
  constexpr double smallest_scale = 1e-9;
  auto scales = [](const tvector& row) { return std::sqrt(dot(row, row)) > smallest_scale; };
  return std::ranges::count_if(placed.matrix, scales) >= 2;
}

bool make_fit(tstored_element& element, const toutlines& outlines) {
  auto& placed = std::get<tshared_cell>(element.data);
  const auto definition = outlines.find(placed.name);
  if (definition == outlines.end() || !has_a_size(placed)) return false;
  auto fits = [&] { return definition->second.lies_in(element.box, placed, element.three_d ? 3 : 2); };
  if (fits()) return true;
  for (const auto& [row, column] : {std::pair{0, 1}, {0, 2}, {1, 2}})
    std::swap(placed.matrix[row][column], placed.matrix[column][row]);
  return fits();
}

}  // namespace

void check_placed_cells(trow& row) {
  const toutlines outlines = outlines_of_definitions(row);
  for (std::size_t place = 0; place < row.elements.size(); place = row.behind(place)) {
    tstored_element& element = row.elements[place];
    if (element.left_out || element.type != placed_cell || make_fit(element, outlines)) continue;
    element.left_out = true;
    row.fail(fault::unreadable_version);
  }
}

}  // namespace kv::dgn
