#include "drawing/curves/spline.hpp"

#include "common/geometry/foundations.hpp"
#include "drawing/document/within_memory.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <functional>

namespace kv {

namespace {

constexpr tpoint3 operator-(const tpoint3& a, const tpoint3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr tpoint3 operator*(double factor, const tpoint3& a) { return {factor * a.x, factor * a.y, factor * a.z}; }
double length(const tpoint3& a) { return std::hypot(a.x, a.y, a.z); }

// --- answers of a curve

struct tvalue {
  double value = 0, first = 0, second = 0;  // with both derivatives
};

tvalue polynomial_at(std::span<const double> coefficients, double s) {
  tvalue at;
  for (std::size_t i = coefficients.size(); i-- > 0;) {
    at.second = at.second * s + 2 * at.first;
    at.first = at.first * s + at.value;
    at.value = at.value * s + coefficients[i];
  }
  return at;
}

std::size_t coordinates(bool rational) { return rational ? 4 : 3; }

}  // namespace

tcurve_motion tspline_curve::motion(double t, tside side) const {
  const auto inner = boundaries().subspan(1, boundaries().size() - 2);
  const auto next = side == tside::before ? std::ranges::lower_bound(inner, t) : std::ranges::upper_bound(inner, t);
  const auto k = static_cast<std::size_t>(next - inner.begin());

  const std::size_t size = static_cast<std::size_t>(degree()) + 1, count = coordinates(pieces_.rational);
  std::array<tvalue, 4> at;
  for (std::size_t i = 0; i < count; ++i)
    at[i] = polynomial_at(std::span(pieces_.coefficients).subspan((k * count + i) * size, size), t - boundaries()[k]);
  const auto& [x, y, z, w] = at;
  tcurve_motion motion{{x.value, y.value, z.value}, {x.first, y.first, z.first}, {x.second, y.second, z.second}};
  if (std::abs(w.value) <= 1e-20) return motion;
  const double share = 1 / w.value;
  motion.point = share * motion.point;
  motion.velocity = share * (motion.velocity - w.first * motion.point);
  motion.acceleration = share * (motion.acceleration - 2 * w.first * motion.velocity - w.second * motion.point);
  return motion;
}

std::optional<tpoint3> tspline_curve::tangent(double t) const {
  const tpoint3 velocity = motion(t).velocity;
  const double speed = length(velocity);
  return speed > geo_tolerance ? std::optional(1 / speed * velocity) : std::nullopt;
}

std::optional<tcurvature> tspline_curve::curvature(double t) const {
  const tcurve_motion at = motion(t);
  const tpoint v = at.velocity.plane();
  if (!(std::abs(v.x) > geo_tolerance)) return {};
  const double slope = v.y / v.x, bend = cross(v, at.acceleration.plane()) / (v.x * v.x * v.x);
  if (!(std::abs(bend) > geo_tolerance)) return {};
  const double q = slope * slope + 1;
  return tcurvature{std::sqrt(q * q * q) / std::abs(bend), at.point.plane() + q / bend * tpoint{-slope, 1}, at.point};
}

namespace {

constexpr bool degree_allowed(int degree) { return degree >= 1 && degree <= tspline_curve::highest_degree; }

bool all_finite(std::span<const double> values) {
  return std::ranges::all_of(values, [](double value) { return std::isfinite(value); });
}

std::optional<tspline_curve> sound_curve(tspline_pieces pieces) {
  const bool rising = std::ranges::adjacent_find(pieces.boundaries, std::greater_equal{}) == pieces.boundaries.end();
  if (pieces.boundaries.size() < 2 || !rising || !all_finite(pieces.boundaries) || !all_finite(pieces.coefficients))
    return {};
  return tspline_curve(std::move(pieces));
}

// A weight that changes its sign on the way leads the curve through infinity.
bool stays_finite(const tspline_pieces& pieces) {
  if (!pieces.rational) return true;
  const std::size_t size = static_cast<std::size_t>(pieces.degree) + 1;
  const int places = 4 * pieces.degree;
  int positive = 0, all = 0;
  for (std::size_t k = 0; k + 1 < pieces.boundaries.size(); ++k) {
    const auto weight = std::span(pieces.coefficients).subspan((4 * k + 3) * size, size);
    const double length = pieces.boundaries[k + 1] - pieces.boundaries[k];
    for (int i = 0; i <= places; ++i, ++all) positive += polynomial_at(weight, i * length / places).value > 0;
  }
  return positive == 0 || positive == all;
}

template <class Build>
std::optional<tspline_curve> built(Build build) {
  std::optional<tspline_curve> curve;
  if (!within_memory([&] { curve = build(); })) return {};
  return curve;
}

// --- B-splines

struct tbspline {
  std::size_t degree = 0;
  bool rational = false, closed = false;
  std::vector<std::array<double, 4>> controls;  // x, y and z, multiplied with the weight, and the weight
  std::vector<double> knots;
  std::size_t first = 0, last = 0;  // knots where the curve starts and ends
};

// The piece behind a knot, by de Boor's scheme with polynomials in place of numbers.
void write_piece(const tbspline& b, std::size_t knot, std::size_t coordinate, std::span<double> result) {
  constexpr std::size_t most = tspline_curve::highest_degree + 1;
  std::array<std::array<double, most>, most> points{};
  const std::size_t p = b.degree, before = knot - p;
  for (std::size_t i = 0; i <= p; ++i) points[i][0] = b.controls[before + i][coordinate];
  for (std::size_t level = 1; level <= p; ++level) {
    for (std::size_t i = p; i >= level; --i) {
      const double low = b.knots[before + i], way = b.knots[knot + 1 + i - level] - low;
      const double share = (b.knots[knot] - low) / way;
      double lower = 0;
      for (std::size_t power = 0; power <= level; ++power) {
        const double difference = points[i][power] - points[i - 1][power];
        points[i][power] = points[i - 1][power] + share * difference + lower / way;
        lower = difference;
      }
    }
  }
  std::ranges::copy_n(points[p].begin(), static_cast<std::ptrdiff_t>(p + 1), result.begin());
}

// What has no length in t is left out.
std::optional<tspline_curve> curve_of(const tbspline& b) {
  tspline_pieces pieces{static_cast<int>(b.degree), b.rational, b.closed, {}, {}};
  const double start = b.closed ? b.knots[b.first] : 0;
  pieces.boundaries.push_back(b.knots[b.first] - start);
  const std::size_t size = b.degree + 1, count = coordinates(b.rational);
  for (std::size_t knot = b.first; knot < b.last; ++knot) {
    if (b.knots[knot + 1] <= b.knots[knot]) continue;
    pieces.boundaries.push_back(b.knots[knot + 1] - start);
    const std::size_t at = pieces.coefficients.size();
    pieces.coefficients.resize(at + count * size);
    for (std::size_t i = 0; i < count; ++i)
      write_piece(b, knot, i, std::span(pieces.coefficients).subspan(at + i * size, size));
  }
  return stays_finite(pieces) ? sound_curve(std::move(pieces)) : std::nullopt;
}

std::vector<std::array<double, 4>> weighted(std::span<const tpoint3> points, std::span<const double> weights,
                                            bool rational) {
  std::vector<std::array<double, 4>> controls;
  controls.reserve(points.size());
  for (std::size_t i = 0; i < points.size(); ++i) {
    const double w = rational ? weights[i] : 1;
    controls.push_back({w * points[i].x, w * points[i].y, w * points[i].z, w});
  }
  return controls;
}

// As many more knots at either end; a step of 0 repeats the last one.
std::vector<double> extended(std::span<const double> knots, std::size_t more, double first_step, double last_step) {
  std::vector<double> all;
  for (std::size_t i = more; i > 0; --i) all.push_back(knots.front() - static_cast<double>(i) * first_step);
  all.insert(all.end(), knots.begin(), knots.end());
  for (std::size_t i = 1; i <= more; ++i) all.push_back(knots.back() + static_cast<double>(i) * last_step);
  return all;
}

std::vector<double> even_knots(std::size_t count) {
  std::vector<double> knots(count);
  for (std::size_t i = 0; i < count; ++i) knots[i] = static_cast<double>(i);
  return knots;
}

// Knots start at 0 or above and span at least 1.
void normalize(std::vector<double>& knots) {
  const double start = knots.front(), range = knots.back() - start;
  if (range > 0 && range < 1)
    for (double& knot : knots) knot = (knot - start) / range;
  else if (start < 0)
    for (double& knot : knots) knot -= start;
}

// Open curves; no knots when the given ones don't fit.
std::vector<double> open_knots(std::span<const double> given, std::size_t degree, std::size_t controls) {
  if (given.empty()) return extended(even_knots(controls - degree + 1), degree, 0, 0);
  if (given.size() == controls + degree + 1) return {given.begin(), given.end()};
  if (given.size() == controls - degree + 1) return extended(given, degree, 0, 0);
  return {};
}

// Knots that hold the curve at its first and last control point.
bool clamped(std::span<const double> knots, std::size_t degree) {
  return knots[0] == knots[degree] && knots[knots.size() - 1 - degree] == knots.back();
}

bool far_apart(const tpoint3& a, const tpoint3& b) {
  constexpr double closing = 0.001;
  return std::abs(a.x - b.x) > closing || std::abs(a.y - b.y) > closing || std::abs(a.z - b.z) > closing;
}

tbspline open_bspline(tbspline b, std::span<const double> knots) {
  b.knots = open_knots(knots, b.degree, b.controls.size());
  b.first = b.degree;
  b.last = b.controls.size();
  return b;
}

// The control points go round once and on into the next turn, so that the curve meets itself as smoothly as it runs.
tbspline closed_bspline(tbspline b, std::span<const double> knots, bool first_repeated) {
  const std::size_t p = b.degree;
  if (first_repeated) {
    b.controls.back() = b.controls.front();
    if (knots.size() == b.controls.size() + p + 1 && clamped(knots, p)) return open_bspline(std::move(b), knots);
    b.controls.pop_back();
  }
  const std::size_t turn = b.controls.size(), all = turn + 2 * p + 1;
  std::vector<std::array<double, 4>> around(all);
  for (std::size_t i = 0; i < all; ++i) around[i] = b.controls[(i + (turn - 1) * (p + 1)) % turn];
  b.controls = std::move(around);

  if (knots.empty()) b.knots = even_knots(all + p + 1);
  else if (knots.size() == all + p + 1) b.knots.assign(knots.begin(), knots.end());
  else if (first_repeated && knots.size() == all - p + 1)
    b.knots = extended(knots, p, knots[1] - knots[0], knots.back() - knots[knots.size() - 2]);
  b.first = 2 * p - 1;
  b.last = b.first + turn;
  return b;
}

}  // namespace

std::optional<tspline_curve> spline_init_nurbs(int degree, std::span<const tpoint3> points,
                                               std::span<const double> knots, std::span<const double> weights,
                                               bool closed) {
  if (!degree_allowed(degree) || !all_finite(knots) || !std::ranges::is_sorted(knots)) return {};
  const bool rational = std::ranges::adjacent_find(weights, std::not_equal_to{}) != weights.end();
  if (!weights.empty() && weights.size() != points.size()) return {};
  const bool first_repeated = closed && points.size() > 1 && !far_apart(points.front(), points.back());
  const std::size_t fewest = closed ? 3 + first_repeated : static_cast<std::size_t>(degree) + 1;
  if (points.size() < fewest) return {};
  return built([&] {
    tbspline b{static_cast<std::size_t>(degree), rational, closed, weighted(points, weights, rational), {}};
    b = closed ? closed_bspline(std::move(b), knots, first_repeated) : open_bspline(std::move(b), knots);
    if (b.knots.empty()) return std::optional<tspline_curve>();
    normalize(b.knots);
    return curve_of(b);
  });
}

// --- curves through points

namespace {

// A coordinate along the points: the differences of t and of the value by t from each to the next, and the slopes that
// are given at the ends.
struct tcourse {
  std::span<const double> steps;
  std::vector<double> chords;
  std::optional<double> start, end;
};

// One equation for the slopes of three neighbours.
struct trow {
  double before = 0, own = 1, behind = 0, value = 0;
};

// At a free end the two last pieces are one polynomial.
trow free_end(double near, double far, double near_chord, double far_chord) {
  const double both = near + far;
  return {0, far, both, ((near + 2 * both) * far * near_chord + near * near * far_chord) / both};
}

std::vector<double> solved(std::vector<trow> rows) {
  for (std::size_t i = 1; i < rows.size(); ++i) {
    const double factor = rows[i].before / rows[i - 1].own;
    rows[i].own -= factor * rows[i - 1].behind;
    rows[i].value -= factor * rows[i - 1].value;
  }
  std::vector<double> slopes(rows.size());
  double behind = 0;
  for (std::size_t i = rows.size(); i-- > 0;)
    behind = slopes[i] = (rows[i].value - rows[i].behind * behind) / rows[i].own;
  return slopes;
}

std::vector<double> smooth_slopes(const tcourse& c) {
  const auto& h = c.steps;
  const auto& d = c.chords;
  const std::size_t last = h.size();
  std::vector<trow> rows(last + 1);
  for (std::size_t i = 1; i < last; ++i)
    rows[i] = {h[i], 2 * (h[i - 1] + h[i]), h[i - 1], 3 * (h[i] * d[i - 1] + h[i - 1] * d[i])};
  if (c.start) rows[0].value = *c.start;
  else rows[0] = free_end(h[0], h[1], d[0], d[1]);
  if (c.end) {
    rows[last].value = *c.end;
  } else {
    rows[last] = free_end(h[last - 1], h[last - 2], d[last - 1], d[last - 2]);
    std::swap(rows[last].before, rows[last].behind);
  }
  return solved(std::move(rows));
}

// Two or three points with a free end: parabolas that follow from the slope at one end.
std::vector<double> parabola_slopes(const tcourse& c) {
  const auto& d = c.chords;
  const std::size_t last = d.size();
  std::vector<double> slopes(last + 1);
  if (c.end) {
    slopes[last] = *c.end;
    for (std::size_t i = last; i > 0; --i) slopes[i - 1] = 2 * d[i - 1] - slopes[i];
    return slopes;
  }
  const double bend = last == 1 ? 0 : (d[1] - d[0]) / (c.steps[0] + c.steps[1]);
  slopes[0] = c.start ? *c.start : d[0] - c.steps[0] * bend;
  for (std::size_t i = 0; i < last; ++i) slopes[i + 1] = 2 * d[i] - slopes[i];
  return slopes;
}

std::vector<double> slopes_of(const tcourse& c) {
  const bool few = c.steps.size() < 3, both_given = c.start && c.end;
  return few && !both_given ? parabola_slopes(c) : smooth_slopes(c);
}

}  // namespace

std::optional<tspline_curve> spline_init_fit(std::span<const tpoint3> points, const tpoint3& start_tangent,
                                             const tpoint3& end_tangent) {
  if (points.size() < 2) return {};
  return built([&]() -> std::optional<tspline_curve> {
    tspline_pieces pieces{3, false, false, {0}, {}};
    std::vector<double> steps;
    for (std::size_t i = 1; i < points.size(); ++i) {
      steps.push_back(length(points[i] - points[i - 1]));
      if (!(steps.back() >= geo_tolerance)) return {};
      pieces.boundaries.push_back(pieces.boundaries.back() + steps.back());
    }
    pieces.coefficients.resize(steps.size() * 12);
    const bool starts = start_tangent.x != 0 || start_tangent.y != 0, ends = end_tangent.x != 0 || end_tangent.y != 0;
    auto fit = [&](std::size_t coordinate, double tpoint3::*value, bool plane) {
      tcourse course{steps, {}, {}, {}};
      for (std::size_t i = 0; i < steps.size(); ++i)
        course.chords.push_back((points[i + 1].*value - points[i].*value) / steps[i]);
      if (starts && plane) course.start = start_tangent.*value;
      if (ends && plane) course.end = end_tangent.*value;
      const std::vector<double> slopes = slopes_of(course);
      for (std::size_t i = 0; i < steps.size(); ++i) {
        const double h = steps[i], chord = course.chords[i], s = slopes[i], next = slopes[i + 1];
        const std::array piece{points[i].*value, s, (3 * chord - 2 * s - next) / h, (s + next - 2 * chord) / (h * h)};
        std::ranges::copy(piece, pieces.coefficients.begin() + static_cast<std::ptrdiff_t>(12 * i + 4 * coordinate));
      }
    };
    fit(0, &tpoint3::x, true);
    fit(1, &tpoint3::y, true);
    fit(2, &tpoint3::z, false);
    return sound_curve(std::move(pieces));
  });
}

// --- given pieces

std::optional<tspline_curve> spline_init_polynomial(int degree, std::span<const double> boundaries,
                                                    std::span<const double> coefficients) {
  if (!degree_allowed(degree) || boundaries.size() < 2) return {};
  const std::size_t size = 3 * (static_cast<std::size_t>(degree) + 1);
  if (coefficients.size() != (boundaries.size() - 1) * size) return {};
  return built([&] {
    tspline_pieces pieces{degree, false, false, {boundaries[0]}, {}};
    for (std::size_t k = 0; k + 1 < boundaries.size(); ++k) {
      if (boundaries[k + 1] == boundaries[k]) continue;
      const auto piece = coefficients.subspan(k * size, size);
      pieces.boundaries.push_back(boundaries[k + 1]);
      pieces.coefficients.insert(pieces.coefficients.end(), piece.begin(), piece.end());
    }
    return sound_curve(std::move(pieces));
  });
}

}  // namespace kv
