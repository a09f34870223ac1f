#include "drawing/gears/tooth.hpp"

#include "common/faults.hpp"
#include "common/geometry/elements.hpp"
#include "drawing/editing/element_transforms.hpp"
#include "drawing/gears/gears.hpp"

#include <algorithm>
#include <cmath>
#include <deque>
#include <optional>

namespace kv {
namespace {

using tflank = std::deque<telement>;  // the right one, from the root to the tip

telement arc_about(const tpoint& centre, double radius, double start, double end) {
  return arc_element({centre, normalize_angle(start), normalize_angle(end), radius});
}

double polar_angle(const tpoint& point) { return std::atan2(point.y, point.x); }

// Two tangent arcs that stand for the involute of a unit circle while its normal turns by `roll`, each for half of
// that. Their centres lie on the normals of its ends, `reach` to either side of where these cross.
struct tarc_pair {
  explicit tarc_pair(double its_roll) : roll(its_roll), crossing(std::tan(roll / 2)) {
    constexpr double cancels_out = 1e-3;
    reach = roll < cancels_out ? roll / 3 : (roll - 2 * crossing) / (2 * (std::cos(roll / 2) - 1));
  }
  // The same wherever on the involute they lie; it is largest about a third of the way from either end.
  double deviation() const {
    const double too_large = crossing - reach, at = 2 * std::atan(too_large);
    return std::abs(too_large * (1 - std::cos(at)) - (at - std::sin(at)));
  }

  double roll, crossing, reach;
};

// `turn` is the polar angle, less a right one, at which the involute leaves the base circle.
void append_arc_pair(tflank& flank, const tarc_pair& pair, double base, double start, double turn) {
  const double first = start + turn, middle = first + pair.roll / 2, last = first + pair.roll;
  const tpoint crossing = point_at(point_at({}, base, first + pi / 2), -base * pair.crossing, first);
  flank.push_back(arc_about(point_at(crossing, base * pair.reach, first), base * (start + pair.crossing - pair.reach),
                            first, middle));
  flank.push_back(arc_about(point_at(crossing, -base * pair.reach, last),
                            base * (start + pair.roll - pair.crossing + pair.reach), middle, last));
}

tflank right_flank(const tgear_data& gear) {
  const double base = base_diameter(gear) / 2, root = gear.internal_diameter / 2;
  const auto roll_at = [&](double radius) { return radius > base ? std::tan(std::acos(base / radius)) : 0; };
  const double start = roll_at(root), whole = roll_at(gear.external_diameter / 2) - start;
  int pairs = 1;
  while (whole / pairs > pi / 2 || base * tarc_pair(whole / pairs).deviation() > gear.max_error) pairs *= 2;

  const double turn = -angular_thickness(gear, 2 * base) / 2;
  tflank flank;
  if (root < base - geo_tolerance)
    flank.push_back(
        segment_element(segment_between(point_at({}, root, pi / 2 + turn), point_at({}, base, pi / 2 + turn))));
  const tarc_pair pair(whole / pairs);
  for (int i = 0; i < pairs; ++i) append_arc_pair(flank, pair, base, start + i * pair.roll, turn);
  return flank;
}

struct tfillet {
  tpoint centre, touch;
};

// The circle that touches an element on its right, or for a negative radius on its left, and has its centre at a
// distance from the origin.
std::optional<tfillet> fillet_on(const telement& element, double radius, double distance) {
  telement centres = element;
  if (offset_element(centres, radius)) return std::nullopt;
  const auto is_beyond = [&](double t) { return point_distance({}, element_point_at(centres, t)) > distance; };
  double low = 0, high = 1;
  if (is_beyond(low) || !is_beyond(high)) return std::nullopt;
  while (high - low > 1e-14) (is_beyond((low + high) / 2) ? high : low) = (low + high) / 2;
  return tfillet{element_point_at(centres, low), element_point_at(element, low)};
}

bool is_left_over(const telement& element) {
  return same_point(element_start_point(element), element_end_point(element));
}

// Cuts the flank back for the fillet in the gap, which is answered.
std::optional<telement> round_root(tflank& flank, double radius, double root) {
  for (; !flank.empty(); flank.pop_front()) {
    const auto fillet = fillet_on(flank.front(), radius, root + radius);
    if (!fillet) continue;
    start_element_at(flank.front(), fillet->touch);
    if (is_left_over(flank.front())) flank.pop_front();
    return arc_about(fillet->centre, -radius, polar_angle(fillet->centre) + pi,
                     polar_angle(fillet->touch - fillet->centre));
  }
  return std::nullopt;
}

bool round_tip(tflank& flank, double radius, double tip) {
  for (; !flank.empty(); flank.pop_back()) {
    const auto fillet = fillet_on(flank.back(), -radius, tip - radius);
    if (!fillet) continue;
    end_element_at(flank.back(), fillet->touch);
    if (is_left_over(flank.back())) flank.pop_back();
    const double end = polar_angle(fillet->centre);
    flank.push_back(arc_about(fillet->centre, radius, polar_angle(fillet->touch - fillet->centre), end));
    return end > 0 && end + geo_tolerance <= pi / 2;
  }
  return false;
}

int check_diameters(const tgear_data& gear) {
  const double root = gear.internal_diameter, tip = gear.external_diameter;
  if (root >= tip - geo_tolerance) return fault::root_not_below_tip;
  if (root <= 0 || tip <= base_diameter(gear) + geo_tolerance) return fault::value_out_of_range;
  if (angular_thickness(gear, tip) * tip / 4 <= geo_tolerance) return fault::pointed_tooth;
  // The flanks of neighbours would meet above the root circle.
  return angular_thickness(gear, root) / 2 > pi / gear.teeth - geo_tolerance ? fault::root_radius_too_large : 0;
}

}  // namespace

int make_tooth(const tgear_data& gear, std::vector<telement>& tooth) {
  if (const int error = check_diameters(gear)) return error;
  const double root = gear.internal_diameter / 2, tip = gear.external_diameter / 2, pitch = 2 * pi / gear.teeth;
  tflank flank = right_flank(gear);
  std::optional<telement> fillet;
  if (gear.root_radius > geo_tolerance) {
    fillet = round_root(flank, gear.root_radius, root);
    if (!fillet || polar_angle(fillet->arc().centre) < (pi - pitch) / 2 + geo_tolerance)
      return fault::root_radius_too_large;
  }
  if (gear.tip_radius > geo_tolerance && !round_tip(flank, gear.tip_radius, tip)) return fault::tip_radius_too_large;
  if (fillet) flank.push_front(*fillet);

  const double foot = polar_angle(element_start_point(flank.front())),
               head = polar_angle(element_end_point(flank.back()));
  tooth = {arc_about({}, root, pi - foot - pitch, foot)};
  tooth.insert(tooth.end(), flank.begin(), flank.end());
  tooth.push_back(arc_about({}, tip, head, pi - head));
  for (auto element = flank.rbegin(); element != flank.rend(); ++element) {
    mirror_element(*element, {0, 0, pi / 2});
    reverse_element(*element);
    tooth.push_back(*element);
  }
  return 0;
}

}  // namespace kv
