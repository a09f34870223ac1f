#include "drawing/text/biarcs.hpp"

#include "common/geometry/elements.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

namespace {
// The curves one after the other: t runs from 0 to 1 along the first, from 1 to 2 along the second.
class tcurve_row {
 public:
  explicit tcurve_row(std::span<const tbezier> curves) : curves_(curves) {}

  tpoint point(double t) const {
    const auto [curve, u, v] = place(t);
    return v * v * v * curve[0] + 3 * v * v * u * curve[1] + 3 * v * u * u * curve[2] + u * u * u * curve[3];
  }
  // Of length 1. Where a control point lies on an end, that of the curve nearby.
  tpoint direction(double t) const {
    const auto [curve, u, v] = place(t);
    const tpoint way =
        v * v * (curve[1] - curve[0]) + 2 * v * u * (curve[2] - curve[1]) + u * u * (curve[3] - curve[2]);
    const double length = std::sqrt(dot(way, way));
    constexpr double nearby = 1e-3, shortest = 1e-9;
    if (length > shortest) return 1 / length * way;
    const tpoint chord = u < 0.5 ? point(t + nearby) - point(t) : point(t) - point(t - nearby);
    return 1 / std::max(std::sqrt(dot(chord, chord)), shortest) * chord;
  }

 private:
  struct tplace {
    const tbezier& curve;
    double u, v;
  };
  tplace place(double t) const {
    const auto number = std::min(static_cast<std::size_t>(t), curves_.size() - 1);
    const double u = t - static_cast<double>(number);
    return {curves_[number], u, 1 - u};
  }
  std::span<const tbezier> curves_;
};

telement segment_between(const tpoint& start, const tpoint& end) {
  return segment_element({start, end, direction_from(start, end)});
}

// Leaves the start in a direction; a segment when it would hardly be curved, nothing (trnulo) beyond a quarter turn.
telement arc_leaving(const tpoint& start, const tpoint& direction, const tpoint& end) {
  constexpr double flat = 0.002;  // sine of the turn that nobody sees
  const tpoint chord = end - start;
  const double length = std::sqrt(dot(chord, chord));
  const double along = dot(direction, chord), aside = cross(direction, chord);
  if (along < std::abs(aside)) return {};
  if (std::abs(aside) < flat * length) return segment_between(start, end);
  const double radius = length * length / (2 * aside);
  const tpoint centre = start + radius * tpoint{-direction.y, direction.x};
  return arc_element({centre, direction_from(centre, start), direction_from(centre, end), radius});
}

// Two arcs that meet smoothly, with the directions of the curve at both ends.
std::vector<telement> biarc(const tcurve_row& row, double from, double to) {
  const tpoint start = row.point(from), end = row.point(to), way = end - start;
  if (same_point(start, end)) return {};
  const tpoint leaving = row.direction(from), arriving = row.direction(to);
  const double along = dot(way, leaving + arriving), square = dot(way, way);
  const double reach = square / (along + std::sqrt(along * along + 2 * (1 - dot(leaving, arriving)) * square));
  const tpoint joint = 0.5 * (start + end + reach * (leaving - arriving));
  const telement first = arc_leaving(start, leaving, joint);
  telement last = arc_leaving(end, -1 * arriving, joint);
  reverse_element(last);
  if (first.kind() == trnulo || last.kind() == trnulo) return {};
  return {first, last};
}

double distance_to(const telement& element, const tpoint& point) {
  return element.kind() == sgret ? nearest_on_segment(point, element.segment()).distance
                                 : nearest_on_arc(point, element.arc()).distance;
}

bool keeps_within(const std::vector<telement>& arcs, const tcurve_row& row, double from, double to, double tolerance) {
  const int samples = 16 * static_cast<int>(std::ceil(to - from));
  for (int i = 1; i < samples; ++i) {
    const tpoint point = row.point(from + (to - from) * i / samples);
    if (std::ranges::none_of(arcs, [&](const telement& arc) { return distance_to(arc, point) <= tolerance; }))
      return false;
  }
  return true;
}

void follow(const tcurve_row& row, double from, double to, double tolerance, std::vector<telement>& out) {
  constexpr double shortest = 1. / 64;
  const std::vector<telement> arcs = biarc(row, from, to);
  if (!arcs.empty() && keeps_within(arcs, row, from, to, tolerance)) {
    out.insert(out.end(), arcs.begin(), arcs.end());
  } else if (to - from < shortest) {
    const tpoint start = row.point(from), end = row.point(to);
    if (!same_point(start, end)) out.push_back(segment_between(start, end));
  } else {
    const double middle = (from + to) / 2;
    follow(row, from, middle, tolerance, out);
    follow(row, middle, to, tolerance, out);
  }
}
}  // namespace

std::vector<telement> arcs_along(std::span<const tbezier> curves, double tolerance) {
  std::vector<telement> arcs;
  if (!curves.empty()) follow(tcurve_row(curves), 0, static_cast<double>(curves.size()), tolerance, arcs);
  return arcs;
}

}  // namespace kv
