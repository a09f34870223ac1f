#include "exchange/dwg/shapes/splines.hpp"

#include "common/geometry/foundations.hpp"
#include "exchange/dwg/shapes/space.hpp"

#include <algorithm>
#include <array>
#include <limits>
#include <optional>
#include <utility>

namespace kv::dwg {

// --- through points

namespace {

// From each point to the next: the step of the parameter, and the way by unit of it.
struct tcourse {
  std::vector<double> steps;
  std::vector<tpoint3> chords;
};

// One equation for the slopes at three neighbours.
struct trow {
  double before = 0, own = 1, behind = 0;
  tpoint3 value;
};

// Both pieces bend alike where they meet.
trow smooth_row(const tcourse& course, std::size_t before, std::size_t behind) {
  const double a = course.steps[before], b = course.steps[behind];
  return {b, 2 * (a + b), a, 3 * (b * course.chords[before] + a * course.chords[behind])};
}

std::vector<tpoint3> slopes_of(const tcourse& course, const std::optional<tpoint3>& start,
                               const std::optional<tpoint3>& end) {
  std::vector<trow> rows{start ? trow{.value = *start} : trow{0, 2, 1, 3 * course.chords.front()}};
  for (std::size_t i = 1; i < course.steps.size(); ++i) rows.push_back(smooth_row(course, i - 1, i));
  rows.push_back(end ? trow{.value = *end} : trow{1, 2, 0, 3 * course.chords.back()});

  for (std::size_t i = 1; i < rows.size(); ++i) {
    const double factor = rows[i].before / rows[i - 1].own;
    rows[i].own -= factor * rows[i - 1].behind;
    rows[i].value = rows[i].value - factor * rows[i - 1].value;
  }
  std::vector<tpoint3> slopes(rows.size());
  tpoint3 behind;
  for (std::size_t i = rows.size(); i-- > 0;)
    behind = slopes[i] = 1 / rows[i].own * (rows[i].value - rows[i].behind * behind);
  return slopes;
}

// By how much the bends differ at the seam is linear in the slope there, so two trials tell the slope that fits.
tpoint3 slope_at_seam(const tcourse& course) {
  const std::size_t last = course.steps.size() - 1;
  const trow seam = smooth_row(course, last, 0);
  auto miss = [&](const tpoint3& slope) {
    const std::vector<tpoint3> slopes = slopes_of(course, slope, slope);
    return seam.before * slopes[last] + seam.own * slope + seam.behind * slopes[1] - seam.value;
  };
  const tpoint3 without = miss({});
  return -1 / (miss(world_x).x - without.x) * without;
}

tcourse course_of(const tfit_points& fit) {
  using enum tfit_points::tsteps;
  tcourse course;
  for (std::size_t i = 1; i < fit.points.size(); ++i) {
    const tpoint3 way = fit.points[i] - fit.points[i - 1];
    course.steps.push_back(fit.steps == even ? 1 : fit.steps == chord ? length(way) : std::sqrt(length(way)));
    course.chords.push_back(1 / course.steps.back() * way);
  }
  return course;
}

std::optional<tpoint3> given(const tpoint3& tangent) {
  return tangent != tpoint3{} ? std::optional(tangent) : std::nullopt;
}

}  // namespace

tnurbs fitted_spline(tfit_points fit) {
  std::vector<tpoint3>& points = fit.points;
  if (fit.closed && !points.empty()) points.push_back(points.front());
  const auto repeated = std::ranges::unique(points, [](const auto& a, const auto& b) { return length(a - b) < 1e-9; });
  points.erase(repeated.begin(), repeated.end());
  tnurbs spline{.degree = 3};
  if (points.size() < 2) return spline;

  const tcourse course = course_of(fit);
  const auto start = fit.closed ? slope_at_seam(course) : given(fit.start_tangent);
  const std::vector<tpoint3> slopes = slopes_of(course, start, fit.closed ? start : given(fit.end_tangent));
  double t = 0;
  for (std::size_t i = 0; i < course.steps.size(); t += course.steps[i++]) {
    const double third = course.steps[i] / 3;
    const std::array piece{points[i], points[i] + third * slopes[i], points[i + 1] - third * slopes[i + 1],
                           points[i + 1]};
    append_bezier_piece(spline, piece, t, t + course.steps[i]);
  }
  return spline;
}

// The plane is that of three control points which lie far apart.
bool is_planar(const tnurbs& spline) {
  if (spline.points.empty()) return true;
  const tpoint3 first = spline.points.front();
  const tpoint3 along =
      unit(std::ranges::max(spline.points, {}, [&](const auto& p) { return length(p - first); }) - first);
  auto aside = [&](const tpoint3& p) { return cross(along, p - first); };
  const tpoint3 normal = aside(std::ranges::max(spline.points, {}, [&](const auto& p) { return length(aside(p)); }));
  if (length(normal) <= geo_tolerance) return true;
  auto height = [&, up = unit(normal)](const tpoint3& p) { return dot(p - first, up); };
  const auto [lowest, highest] = std::ranges::minmax(spline.points, {}, height);
  return height(highest) - height(lowest) <= 2 * geo_tolerance;
}

// --- stretches

namespace {

struct tnearest_place {
  double t = 0, distance = std::numeric_limits<double>::infinity();
};

// The range is so short that the curve comes near the point once at most.
tnearest_place nearest_within(const tspline_curve& curve, const tpoint3& point, double low, double high) {
  for (int halving = 0; halving < 48; ++halving) {
    const double middle = (low + high) / 2;
    const tcurve_motion at = curve.motion(middle);
    (dot(at.point - point, at.velocity) < 0 ? low : high) = middle;
  }
  return {low, length(curve.eval(low) - point)};
}

double nearest_parameter(const tspline_curve& curve, const tpoint3& point) {
  constexpr int parts = 8;
  const auto boundaries = curve.boundaries();
  tnearest_place best{curve.t_start()};
  for (std::size_t k = 0; k + 1 < boundaries.size(); ++k) {
    const double step = (boundaries[k + 1] - boundaries[k]) / parts;
    for (int i = 0; i < parts; ++i) {
      const double low = boundaries[k] + i * step;
      const tpoint3 start = curve.eval(low);
      if (length(start - point) - 2 * length(curve.eval(low + step) - start) >= best.distance) continue;
      const tnearest_place found = nearest_within(curve, point, low, low + step);
      if (found.distance < best.distance) best = found;
    }
  }
  return best.t;
}

// Leaves the curve as it is. The knot lies within its range, and not at its end.
void insert_knot(tnurbs& spline, double t) {
  auto& [degree, points, knots, weights, closed] = spline;
  const std::ptrdiff_t span = std::ranges::upper_bound(knots, t) - knots.begin() - 1;
  points.insert(points.begin() + span, tpoint3(points[span]));
  weights.insert(weights.begin() + span, double(weights[span]));
  for (std::ptrdiff_t i = span; i > span - degree; --i) {
    const double share = (t - knots[i]) / (knots[i + degree] - knots[i]);
    const double before = (1 - share) * weights[i - 1], own = share * weights[i];
    points[i] = 1 / (before + own) * (before * points[i - 1] + own * points[i]);
    weights[i] = share == 0 || weights[i - 1] == weights[i] ? weights[i - 1] : before + own;
  }
  knots.insert(knots.begin() + span + 1, t);
}

// A spline runs from knot number "degree" to knot number "points", so it is enough to have knots at both ends.
tnurbs stretch(tnurbs spline, double from, double to) {
  const std::ptrdiff_t degree = spline.degree;
  auto& knots = spline.knots;
  if (spline.weights.empty()) spline.weights.assign(spline.points.size(), 1);
  for (const double t : {from, to})
    if (!std::ranges::binary_search(knots, t)) insert_knot(spline, t);
  const std::ptrdiff_t first = std::ranges::upper_bound(knots, from) - knots.begin() - 1 - degree;
  const std::ptrdiff_t last = std::ranges::lower_bound(knots, to) - knots.begin();
  return {spline.degree,
          {spline.points.begin() + first, spline.points.begin() + last},
          {knots.begin() + first, knots.begin() + last + degree + 1},
          {spline.weights.begin() + first, spline.weights.begin() + last}};
}

// From 0 to 2, which spline_init_nurbs leaves as they are.
void normalize_knots(std::vector<double>& knots) {
  const double start = knots.front(), range = knots.back() - start;
  for (double& knot : knots) knot = 2 * (knot - start) / range;
}

}  // namespace

std::vector<tnurbs> stretches_between(tnurbs spline, const tpoint3& from, const tpoint3& to) {
  if (spline.degree < 1 || spline.knots.size() != spline.points.size() + spline.degree + 1) return {};
  normalize_knots(spline.knots);
  const auto curve = spline_init_nurbs(spline.degree, spline.points, spline.knots, spline.weights);
  if (!curve) return {};

  const double start = curve->t_start(), end = curve->t_end();
  auto lies_at = [&](const tpoint3& point, double t) { return length(curve->eval(t) - point) <= geo_tolerance; };
  auto parameter = [&](const tpoint3& point, double likely, double other) {
    if (lies_at(point, likely)) return likely;
    return lies_at(point, other) ? other : std::clamp(nearest_parameter(*curve, point), start, end);
  };
  const double a = parameter(from, start, end), b = parameter(to, end, start);

  std::vector<tnurbs> stretches;
  auto add = [&](double low, double high) {
    if (low < high) stretches.push_back(stretch(spline, low, high));
  };
  if (a >= b && lies_at(curve->eval(start), end)) {
    add(a, end);
    add(start, b);
  } else {
    add(std::min(a, b), std::max(a, b));
  }
  return stretches;
}

}  // namespace kv::dwg
