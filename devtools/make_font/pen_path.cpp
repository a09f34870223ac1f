#include "devtools/make_font/pen_path.hpp"

#include "common/geometry/elements.hpp"
#include "drawing/text/outline_arcs.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

namespace {
tpoint unit(const tpoint& way) { return 1 / length_of(way) * way; }

// Some fonts have curves that don't bend.
bool is_straight(const toutline_part& part) {
  constexpr double flat = 0.0015;
  const tsegment chord{part.curve[0], part.curve[3]};
  return part.straight || (nearest_on_segment(part.curve[1], chord).distance < flat &&
                           nearest_on_segment(part.curve[2], chord).distance < flat);
}

tpen_point point_on_curve(const tbezier& curve, double t) {
  const auto& [a, b, c, d] = curve;
  const double s = 1 - t;
  return {s * s * s * a + 3 * s * s * t * b + 3 * s * t * t * c + t * t * t * d,
          unit(s * s * (b - a) + 2 * s * t * (c - b) + t * t * (d - c))};
}

// All straight, and no point further from the chord than nobody sees.
bool is_one_line(const tpen_path& path, std::size_t first, std::size_t last) {
  constexpr double flat = 0.006;
  const tsegment chord{path[first].point, path[last].point};
  for (std::size_t i = first; i < last; ++i)
    if (!path[i].straight || nearest_on_segment(path[i].point, chord).distance > flat) return false;
  return true;
}
}  // namespace

double length_of(const tpoint& way) { return std::sqrt(dot(way, way)); }

double length_of(const tpen_path& path) {
  double length = 0;
  for (std::size_t i = 1; i < path.size(); ++i) length += length_of(path[i].point - path[i - 1].point);
  return length;
}

bool is_ring(const tpen_path& path) { return path.size() > 2 && path.front().point == path.back().point; }

void reverse(tpen_path& path) {
  std::ranges::reverse(path);
  for (std::size_t i = 0; i < path.size(); ++i) {
    path[i].direction = -1 * path[i].direction;
    path[i].straight = i + 1 < path.size() && path[i + 1].straight;
  }
}

void straighten(tpen_path& path) {
  tpen_path kept;
  for (std::size_t i = 0; i < path.size();) {
    kept.push_back(path[i]);
    std::size_t last = i + 1;
    while (last + 1 < path.size() && is_one_line(path, i, last + 1)) ++last;
    i = last;
  }
  path = kept;
}

void append_strokes(const tpen_path& path, std::vector<telement>& strokes) {
  constexpr double largest_error = 0.00098, unseen_kink = 0.5;
  std::vector<tbezier> curves;
  auto finish_curves = [&] {
    const std::vector<telement> arcs = arcs_along(curves, largest_error, unseen_kink);
    strokes.insert(strokes.end(), arcs.begin(), arcs.end());
    curves.clear();
  };
  strokes.push_back(point_element(path.front().point));
  for (std::size_t i = 1; i < path.size(); ++i) {
    const tpen_point &from = path[i - 1], &to = path[i];
    const double third = length_of(to.point - from.point) / 3;
    if (from.straight) {
      finish_curves();
      strokes.push_back(segment_element(segment_between(from.point, to.point)));
    } else {
      curves.push_back({from.point, from.point + third * from.direction, to.point - third * to.direction, to.point});
    }
  }
  finish_curves();
}

tpen_path points_along(const tcontour& contour) {
  constexpr double step = 0.012, at_end = 1e-6;
  tpen_path points;
  for (const toutline_part& part : contour) {
    const tpoint &start = part.curve[0], way = part.curve[3] - start;
    const bool straight = is_straight(part);
    const int steps = std::max(4, static_cast<int>(length_of(way) / step));
    for (int i = 0; i <= steps; ++i) {
      const double t = std::clamp(static_cast<double>(i) / steps, at_end, 1 - at_end);
      points.push_back(straight ? tpen_point{start + t * way, unit(way), true} : point_on_curve(part.curve, t));
    }
  }
  return points;
}

}  // namespace kv
