#include "drawing/curves/approximation.hpp"

#include "common/geometry/arcs.hpp"
#include "common/geometry/elements.hpp"
#include "drawing/within_memory.hpp"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <iterator>
#include <optional>
#include <utility>
#include <vector>

namespace kv {

namespace {

// A stretch of the curve, by its parameter.
struct tstretch {
  double start = 0, end = 0;
  double length() const { return end - start; }
  bool holds(double t) const { return t > start && t < end; }
};

struct tfitted {
  telement element;
  tstretch stretch;
};

// A point of the curve with its direction, a unit vector.
struct tdirected {
  tpoint point, way;
  double angle() const { return vector_angle(way.x, way.y); }
};

struct tends {
  tdirected a, b;
};

// How far aside of a point that stands still its direction is taken.
double aside_in(const tstretch& stretch) { return std::min(0.0001, stretch.length() / 4); }

using tcandidate = tgeo_results<telement, 2>;

constexpr tpoint left_of(const tpoint& way) { return {-way.y, way.x}; }

double distance_to(const telement& e, const tpoint& point) {
  return e.kind() == sgret ? nearest_on_segment(point, e.segment()).distance : nearest_on_arc(point, e.arc()).distance;
}

class tfitting {
 public:
  tfitting(const tspline_curve& curve, const tapproximation& settings);
  void fit(const tstretch& whole);
  void merge();
  const std::vector<tfitted>& elements() const { return fitted_; }

 private:
  std::optional<double> fit_at_once(const tstretch& stretch);
  std::nullopt_t accept(const tcandidate& candidate, const tstretch& stretch, double middle);
  bool is_tiny(const tstretch& stretch) const;
  double middle_of(const tstretch& stretch) const;
  tpoint start_of(const tstretch& stretch) const { return curve_.motion(stretch.start, tside::behind).point.plane(); }
  std::optional<tdirected> directed(double t, tside side, double aside) const;
  std::optional<tends> directed_ends(const tstretch& stretch) const;

  void append_segment(tcandidate& candidate, const tpoint& from, const tpoint& to) const;
  void append_arc(tcandidate& candidate, const tarc& arc, const tpoint& from, const tpoint& to) const;
  tcandidate single_element(const tends& ends, const tdirected& middle) const;
  tcandidate two_arcs(const tends& ends, const tdirected& middle) const;

  bool runs_along(const tcandidate& candidate, const tends& ends) const;
  template <class Distance>
  std::optional<double> worst_beyond_error(const tstretch& stretch, Distance distance) const;

  std::optional<tfitted> joined(std::size_t first, std::size_t last) const;

  const tspline_curve& curve_;
  const tapproximation& settings_;
  double error_ = 0;
  std::vector<tfitted> fitted_;
};

// Far from the origin numbers are too coarse for a small error, and a curve that spans a continent would need millions
// of elements.
double sensible_error(const tspline_curve& curve, double wanted) {
  constexpr double coarseness = 1e-11, resolution = 1e-8;
  tbox box;
  const auto boundaries = curve.boundaries();
  for (std::size_t k = 0; k + 1 < boundaries.size(); ++k) {
    for (double t : {boundaries[k], (boundaries[k] + boundaries[k + 1]) / 2, boundaries[k + 1]}) {
      const tpoint point = curve.eval(t).plane();
      extend_bounding_box(box, {point.x, point.y, point.x, point.y});
    }
  }
  const double farthest = std::max({-box.xmin, -box.ymin, box.xmax, box.ymax});
  const double size = std::max(box.xmax - box.xmin, box.ymax - box.ymin);
  return std::max({wanted, geo_tolerance, coarseness * farthest, resolution * size});
}

tfitting::tfitting(const tspline_curve& curve, const tapproximation& settings)
    : curve_(curve), settings_(settings), error_(sensible_error(curve, settings.max_error)) {}

// --- fitting

void tfitting::fit(const tstretch& whole) {
  std::vector<tstretch> open{whole};
  while (!open.empty()) {
    const tstretch stretch = open.back();
    open.pop_back();
    const std::optional<double> split = fit_at_once(stretch);
    if (!split) continue;
    open.push_back({*split, stretch.end});
    open.push_back({stretch.start, *split});
  }
}

// Where the stretch must be divided; nothing when its elements are there.
std::optional<double> tfitting::fit_at_once(const tstretch& stretch) {
  const double middle = middle_of(stretch);
  if (is_tiny(stretch) || !stretch.holds(middle)) {
    tcandidate chord;
    append_segment(chord, start_of(stretch), curve_.eval(stretch.end).plane());
    return accept(chord, stretch, middle);
  }
  const auto ends = directed_ends(stretch);
  const auto between = directed(middle, tside::before, -aside_in(stretch));
  if (!ends || !between) return middle;
  double split = middle;
  for (const auto candidate_of : {&tfitting::single_element, &tfitting::two_arcs}) {
    const tcandidate candidate = (this->*candidate_of)(*ends, *between);
    if (candidate.empty() || !runs_along(candidate, *ends)) continue;
    const std::optional<double> worst = worst_beyond_error(stretch, [&](const tpoint& point) {
      const double first = distance_to(candidate[0], point);
      return candidate.count() == 2 ? std::min(first, distance_to(candidate[1], point)) : first;
    });
    if (!worst) return accept(candidate, stretch, middle);
    split = *worst;
  }
  return stretch.holds(split) ? split : middle;
}

std::nullopt_t tfitting::accept(const tcandidate& candidate, const tstretch& stretch, double middle) {
  const bool two = candidate.count() == 2;
  if (!candidate.empty()) fitted_.push_back({candidate[0], {stretch.start, two ? middle : stretch.end}});
  if (two) fitted_.push_back({candidate[1], {middle, stretch.end}});
  return std::nullopt;
}

// So short, or so near to its start everywhere, that its chord will do.
bool tfitting::is_tiny(const tstretch& stretch) const {
  // A smaller part of a polynomial is straight, or there is nothing but noise in it.
  constexpr double shortest = 1e-8, shortest_part = 1e-5;
  const auto boundary = std::ranges::upper_bound(curve_.boundaries(), stretch.start);
  const bool in_one_piece = stretch.end <= *boundary;
  if (stretch.length() < shortest) return true;
  if (in_one_piece && stretch.length() < shortest_part * (*boundary - *std::prev(boundary))) return true;
  const tpoint start = start_of(stretch);
  auto from_start = [&](const tpoint& point) { return point_distance(start, point); };
  return from_start(curve_.eval(stretch.end).plane()) <= error_ && !worst_beyond_error(stretch, from_start);
}

// Of several pieces, the boundary halfway.
double tfitting::middle_of(const tstretch& stretch) const {
  constexpr std::ptrdiff_t many = 4;
  const auto boundaries = curve_.boundaries();
  const auto first = std::ranges::upper_bound(boundaries, stretch.start);
  const auto last = std::ranges::lower_bound(boundaries, stretch.end);
  return last - first >= many ? first[(last - first) / 2] : (stretch.start + stretch.end) / 2;
}

// Where the curve stands still its direction is taken a little aside.
std::optional<tdirected> tfitting::directed(double t, tside side, double aside) const {
  const double range = std::max(1.0, curve_.t_end() - curve_.t_start());
  const tpoint point = curve_.motion(t, side).point.plane();
  for (double at : {t, t + aside}) {
    const tpoint velocity = curve_.motion(at, side).velocity.plane();
    const double speed = std::hypot(velocity.x, velocity.y);
    if (speed * range > geo_tolerance) return tdirected{point, 1 / speed * velocity};
  }
  return {};
}

std::optional<tends> tfitting::directed_ends(const tstretch& stretch) const {
  const auto a = directed(stretch.start, tside::behind, aside_in(stretch));
  const auto b = directed(stretch.end, tside::before, -aside_in(stretch));
  return a && b ? std::optional(tends{*a, *b}) : std::nullopt;
}

// --- candidates

void tfitting::append_segment(tcandidate& candidate, const tpoint& from, const tpoint& to) const {
  if (!same_point(from, to)) candidate.append(segment_element({from, to, direction_from(from, to)}));
}

void tfitting::append_arc(tcandidate& candidate, const tarc& arc, const tpoint& from, const tpoint& to) const {
  if (std::abs(arc.radius) > settings_.max_radius) append_segment(candidate, from, to);
  else if (std::abs(arc.radius * arc_sweep(arc)) >= geo_tolerance) candidate.append(arc_element(arc));
}

// A segment where the curve is nearly straight, an arc where the normals at both ends meet equally far from them.
tcandidate tfitting::single_element(const tends& ends, const tdirected& middle) const {
  constexpr double parallel = 0.001, uneven = 0.01;
  const auto& [a, b] = ends;
  tcandidate candidate;
  const double turn = cross(a.way, b.way);
  if (std::min({std::abs(turn), std::abs(cross(a.way, middle.way)), std::abs(cross(middle.way, b.way))}) <= parallel) {
    append_segment(candidate, a.point, b.point);
    return candidate;
  }
  const tpoint chord = b.point - a.point;
  const double from_a = cross(chord, left_of(b.way)) / turn, from_b = cross(chord, left_of(a.way)) / turn;
  if (sign_tol(from_a) == 0 || sign_tol(from_b) == 0 || std::abs(from_a / from_b - 1) > uneven) return candidate;
  const double angle = angle_between(a.angle(), b.angle());
  arcs_through_two_points_with_angle(a.point, b.point, from_a > 0 ? -angle : angle);
  append_arc(candidate, geo_construction[from_a > 0 ? 2 : 1].arc(), a.point, b.point);
  return candidate;
}

// Two arcs that turn the same way and meet in the direction of the curve's middle.
tcandidate tfitting::two_arcs(const tends& ends, const tdirected& middle) const {
  constexpr double smallest = 0.001;
  const auto& [a, b] = ends;
  tcandidate candidate;
  const tpoint first = left_of(a.way) - left_of(middle.way), second = left_of(middle.way) - left_of(b.way);
  const tpoint chord = b.point - a.point;
  const double scale = cross(first, second), side = cross(a.way, middle.way) > 0 ? 1 : -1;
  const double radius_a = cross(chord, second) / scale, radius_b = cross(first, chord) / scale;
  const bool same_turn = side * cross(middle.way, b.way) > 0 && side * cross(a.way, b.way) > 0;
  if (!same_turn || !(side * radius_a > smallest) || !(side * radius_b > smallest)) return candidate;
  const tpoint centre_a = a.point + radius_a * left_of(a.way), centre_b = b.point + radius_b * left_of(b.way);
  const tpoint joint = centre_a - radius_a * left_of(middle.way);
  auto arc = [](const tpoint& centre, double radius, const tpoint& from, const tpoint& to) {
    return tarc{centre, direction_from(centre, from), direction_from(centre, to), radius};
  };
  append_arc(candidate, arc(centre_a, radius_a, a.point, joint), a.point, joint);
  append_arc(candidate, arc(centre_b, radius_b, joint, b.point), joint, b.point);
  return candidate;
}

// --- acceptance

bool tfitting::runs_along(const tcandidate& candidate, const tends& ends) const {
  auto agree = [&](double angle, const tdirected& at) {
    return std::abs(angle_between(angle, at.angle())) <= settings_.angle_tolerance;
  };
  return agree(element_end_angle(candidate[0], false), ends.a) &&
         agree(element_end_angle(candidate[candidate.count() - 1], true), ends.b);
}

// The point of the curve that is farthest off, when that is too far.
template <class Distance>
std::optional<double> tfitting::worst_beyond_error(const tstretch& stretch, Distance distance) const {
  constexpr int fewest = 8;
  constexpr double between_samples = 0.95;  // the curve may be farther off there
  const auto boundaries = curve_.boundaries();
  auto next = std::ranges::upper_bound(boundaries, stretch.start);
  const auto last = std::ranges::lower_bound(boundaries, stretch.end);
  const auto pieces = static_cast<int>(last - next) + 1;
  const int samples = std::max(fewest, 4 * (curve_.degree() + 1) / pieces);

  double farthest = between_samples * error_;
  std::optional<double> worst;
  for (double from = stretch.start; from < stretch.end;) {
    const double to = next < last ? *next++ : stretch.end;
    for (int i = 1; i <= samples; ++i) {
      const double t = from + i * (to - from) / samples;
      const double off = distance(curve_.eval(t).plane());
      if (off <= farthest) continue;
      farthest = off;
      worst = t;
    }
    from = to;
  }
  return worst;
}

// --- merging

double distance_to_whole(const telement& e, const tpoint& point) {
  return std::abs(e.kind() == sgret ? signed_distance_to_line(point, e.segment().line())
                                    : distance_to_circle(point, arc_full_circle(e.arc())));
}

// One element in place of several, where it follows the curve.
std::optional<tfitted> tfitting::joined(std::size_t first, std::size_t last) const {
  const tipo_elem_traj kind = fitted_[first].element.kind();
  double length = 0;
  for (std::size_t i = first; i <= last; ++i) {
    if (fitted_[i].element.kind() != kind) return {};
    length += element_length(fitted_[i].element);
  }
  const tstretch stretch{fitted_[first].stretch.start, fitted_[last].stretch.end};
  const tpoint from = element_start_point(fitted_[first].element), to = element_end_point(fitted_[last].element);
  tcandidate one;
  if (kind == sgret) {
    append_segment(one, from, to);
  } else {
    arc_through_three_points(from, element_end_point(fitted_[(first + last) / 2].element), to);
    if (geo_construction.empty()) return {};
    append_arc(one, geo_construction[0].arc(), from, to);
  }
  const auto ends = directed_ends(stretch);
  if (one.empty() || one[0].kind() != kind || !ends || !runs_along(one, *ends)) return {};
  const bool skips_a_turn = 2 * element_length(one[0]) < length;
  if (skips_a_turn) return {};
  if (worst_beyond_error(stretch, [&](const tpoint& point) { return distance_to_whole(one[0], point); })) return {};
  return tfitted{one[0], stretch};
}

void tfitting::merge() {
  std::vector<tfitted> merged;
  for (std::size_t first = 0; first < fitted_.size();) {
    tfitted longest = fitted_[first];
    std::size_t last = first;
    // Longer and longer runs, then shorter and shorter steps.
    bool growing = true;
    for (std::size_t step = 1; step > 0; step = growing ? 2 * step : step / 2) {
      const auto run = last + step < fitted_.size() ? joined(first, last + step) : std::nullopt;
      if (run) {
        longest = *run;
        last += step;
      } else {
        growing = false;
      }
    }
    merged.push_back(longest);
    first = last + 1;
  }
  fitted_ = std::move(merged);
}

// --- runs of pieces

bool similar(double a, double b) { return a / b > 1 / 1.2 && a / b < 1.2; }

// One value stands for all pieces that are no arcs.
double piece_radius(const tspline_curve& curve, std::size_t k) {
  const double start = curve.boundaries()[k], end = curve.boundaries()[k + 1];
  const double middle = (start + end) / 2, aside = (end - middle) / 10;
  const auto first = curve.curvature(start + aside), second = curve.curvature(middle);
  const auto third = curve.curvature(end - aside);
  if (!first || !second || !third) return no_value;
  const double a = first->radius, b = second->radius, c = third->radius;
  return similar(a, b) && similar(b, c) && similar(a, c) ? (a + b + c) / 3 : no_value;
}

// The boundary where the run of similar pieces ends that starts at one.
std::size_t end_of_run(const tspline_curve& curve, std::size_t first) {
  constexpr double shortest = 1e-5;
  const auto boundaries = curve.boundaries();
  const double radius = piece_radius(curve, first);
  std::size_t end = first + 1;
  while (end + 1 < boundaries.size() &&
         (boundaries[end] - boundaries[first] < shortest || similar(radius, piece_radius(curve, end))))
    ++end;
  return end;
}

}  // namespace

std::unique_ptr<tdrawing_object> spline_approximate(const tspline_curve& curve, const tapproximation& settings) {
  std::unique_ptr<tdrawing_object> result;
  auto approximate = [&] {
    tfitting fitting(curve, settings);
    const auto boundaries = curve.boundaries();
    for (std::size_t start = 0, end = 0; start + 1 < boundaries.size(); start = end) {
      end = settings.grouping ? end_of_run(curve, start) : start + 1;
      fitting.fit({boundaries[start], boundaries[end]});
    }
    if (settings.merging) fitting.merge();
    std::vector<telement> elements;
    for (const tfitted& fitted : fitting.elements()) elements.push_back(fitted.element);
    auto object = std::make_unique<tdrawing_object>("SPLINE", tt_cons);
    object->set_elements(std::move(elements));
    result = std::move(object);
  };
  return within_memory(approximate) ? std::move(result) : nullptr;
}

}  // namespace kv
