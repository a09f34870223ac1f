#include "dgn/formats/splines.hpp"

#include "platform/base/faults.hpp"

#include <algorithm>
#include <numeric>
#include <optional>
#include <utility>

namespace kv::dgn {

namespace {

constexpr int highest_order = tspline::order_bits + 2;

// Those of an open curve that runs from its first pole to its last.
std::vector<double> clamped_knots(const std::vector<double>& inner, std::size_t order) {
  std::vector<double> knots(order, 0);
  knots.insert(knots.end(), inner.begin(), inner.end());
  knots.insert(knots.end(), order, 1);
  return knots;
}

// The inner knots, with 0 and 1, go on to both sides with the period 1.
std::vector<double> periodic_knots(const std::vector<double>& inner, std::size_t order) {
  const std::size_t period = inner.size() + 1;
  std::vector<double> knots;
  for (std::size_t i = order * period - (order - 1); knots.size() < period + 2 * order - 1; ++i)
    knots.push_back((i % period == 0 ? 0 : inner[i % period - 1]) + static_cast<double>(i / period) -
                    static_cast<double>(order));
  return knots;
}

std::vector<double> counted_knots(std::size_t count) {
  std::vector<double> knots(count);
  std::iota(knots.begin(), knots.end(), 0);
  return knots;
}

// Once round, and on over order - 1 more.
template <class T>
std::vector<T> gone_round(const std::vector<T>& ring, std::size_t order, std::size_t before_first) {
  std::vector<T> row;
  for (std::size_t i = 0; !ring.empty() && i < ring.size() + order - 1; ++i)
    row.push_back(ring[(i + order * ring.size() - before_first) % ring.size()]);
  return row;
}

// A closed one starts so many poles before its first. None when the counts don't fit together.
std::optional<tspline> opened(tspline bent, std::size_t before_first) {
  const std::size_t order = bent.order(), poles = bent.poles.size(), knots = bent.knots.size();
  if (bent.flags & tspline::closed && knots != poles + order) {
    if (poles < 2) return {};
    if (knots == 0) bent.knots = counted_knots(poles + 2 * order - 1);
    if (knots == poles - 1) bent.knots = periodic_knots(bent.knots, order);
    bent.poles = gone_round(bent.poles, order, before_first);
    bent.weights = gone_round(bent.weights, order, before_first);
  } else if (knots > 0 && knots + order == poles) {
    bent.knots = clamped_knots(bent.knots, order);
  }
  if (bent.poles.size() < order || (!bent.knots.empty() && bent.knots.size() != bent.poles.size() + order)) return {};
  bent.flags &= ~(tspline::closed | tspline::all_knots);
  if (!bent.knots.empty()) bent.flags |= tspline::all_knots;
  return bent;
}

tspline with_poles_divided(tspline bent) {
  for (std::size_t i = 0; i < bent.poles.size(); ++i)
    for (double& value : bent.poles[i]) value /= bent.weights[i];
  return bent;
}

bool is_closed_with_knots(const tspline& stored) { return stored.flags & tspline::closed && !stored.knots.empty(); }

// The likeliest first. Programs differ in the pole with which a closed curve starts, and in whether they store the
// poles times their weights.
std::vector<tspline> readings_of(const tspline& stored) {
  const std::size_t order = stored.order();
  std::vector<std::size_t> starts{0};
  if (is_closed_with_knots(stored)) starts = {order / 2, 0, order - 1, (order - 1) / 2};
  std::vector<tspline> readings;
  for (const std::size_t start : starts)
    if (auto reading = opened(stored, start)) readings.push_back(std::move(*reading));
  if (!stored.weights.empty())
    for (std::size_t i = 0, plain = readings.size(); i < plain; ++i)
      readings.push_back(with_poles_divided(readings[i]));
  return readings;
}

// Read with the wrong first pole, a closed curve may have a gap where its knots repeat.
bool closes(const tpoints& along) {
  constexpr double widest_gap = 2;  // storage units
  auto meet = [](double first, double last) { return std::abs(first - last) <= widest_gap; };
  return !along.empty() && std::ranges::equal(along.front(), along.back(), meet);
}

// A box is tight round the curve or round its poles. Within a storage unit the likelier reading wins.
const tspline* fitting_reading(const std::vector<tspline>& readings, const tstored_element& header, bool closed) {
  const int axes = header.three_d ? 3 : 2;
  const tspline* best = nullptr;
  double limit = header.box.tolerance(axes);
  for (const tspline& reading : readings) {
    const tpoints along = points_along(reading);
    const double misfit = std::min(header.box.misfit(along, axes), header.box.misfit(reading.poles, axes));
    if (misfit > limit || (closed && !closes(along))) continue;
    best = &reading;
    limit = misfit - 1;
  }
  return best;
}

// False when the components hold fewer numbers than the header needs.
bool collect(tspline& stored, std::size_t knot_count, std::span<const tstored_element> components) {
  for (const tstored_element& component : components) {
    if (component.components > 0) break;
    if (component.left_out) continue;
    if (component.type == spline_knots) stored.knots = component.numbers;
    if (component.type == spline_weights) stored.weights = component.numbers;
    if (const auto* poles = std::get_if<tpoints>(&component.data); poles && component.type == spline_poles)
      stored.poles.insert(stored.poles.end(), poles->begin(), poles->end());
  }
  const std::size_t weight_count = stored.flags & tspline::rational ? stored.poles.size() : 0;
  if (stored.knots.size() < knot_count || stored.weights.size() < weight_count) return false;
  stored.knots.resize(knot_count);
  stored.weights.resize(weight_count);
  return true;
}

int assemble(tstored_element& header, tspline& stored, std::span<const tstored_element> components) {
  const bool whole = collect(stored, header.knot_count, components);
  const bool doubtful = stored.flags & tspline::rational || is_closed_with_knots(stored);
  const std::vector<tspline> readings = whole ? readings_of(stored) : std::vector<tspline>();
  if (readings.empty()) return whole && doubtful ? fault::unreadable_version : fault::damaged_file;
  const tspline* reading = doubtful ? fitting_reading(readings, header, stored.flags & tspline::closed) : &readings[0];
  if (!reading) return fault::unreadable_version;
  stored = *reading;
  return 0;
}

// By de Boor's scheme, for t between a knot and the next.
tvector point_at(const tspline& bent, const std::vector<double>& knots, std::size_t knot, double t) {
  const std::size_t degree = bent.order() - 1, first = knot - degree;
  std::array<std::array<double, 4>, highest_order> points;
  for (std::size_t i = 0; i <= degree; ++i) {
    const auto [x, y, z] = bent.poles[first + i];
    const double weight = bent.weights.empty() ? 1 : bent.weights[first + i];
    points[i] = {weight * x, weight * y, weight * z, weight};
  }
  for (std::size_t level = 1; level <= degree; ++level) {
    for (std::size_t i = degree; i >= level; --i) {
      const double low = knots[first + i], share = (t - low) / (knots[knot + 1 + i - level] - low);
      for (int axis = 0; axis < 4; ++axis) points[i][axis] = std::lerp(points[i - 1][axis], points[i][axis], share);
    }
  }
  const auto [x, y, z, weight] = points[degree];
  return {x / weight, y / weight, z / weight};
}

}  // namespace

void assemble_splines(trow& row) {
  for (std::size_t place = 0; place < row.elements.size(); place = row.behind(place)) {
    tstored_element& element = row.elements[place];
    auto* stored = std::get_if<tspline>(&element.data);
    if (!stored || element.left_out) continue;
    const int error = assemble(element, *stored, row.components_of(place));
    element.left_out = error != 0;
    row.fail(error);
  }
}

tpoints points_along(const tspline& bent) {
  constexpr int steps = 16;
  const std::size_t order = bent.order(), poles = bent.poles.size();
  std::vector<double> knots = bent.knots;
  for (std::size_t i = knots.size(); i < poles + order; ++i)
    knots.push_back(static_cast<double>(std::clamp(i, order - 1, poles)));
  tpoints points;
  for (std::size_t knot = order - 1; knot < poles; ++knot)
    for (int step = 0; step <= steps && knots[knot] < knots[knot + 1]; ++step)
      points.push_back(point_at(bent, knots, knot, std::lerp(knots[knot], knots[knot + 1], 1.0 * step / steps)));
  return points;
}

}  // namespace kv::dgn
