#include "post/start_holes/engraving.hpp"

#include "common/geometry/elements.hpp"
#include "post/engine/post_error.hpp"

#include <cmath>
#include <utility>

namespace kv {
namespace {

bool is_sharp_corner(const telement& before, const telement& behind) {
  constexpr double degrees = 20;
  const double turn = angle_between(element_end_angle(before, true), element_end_angle(behind, false));
  return is_shorter(deg_to_rad(degrees), std::fabs(turn));
}

}  // namespace

tdrilled_engraving::tdrilled_engraving(double pitch, std::function<void(const tpoint&)> drill)
    : pitch_(pitch), drill_(std::move(drill)) {}

void tdrilled_engraving::collect(const telement& move) {
  if (!chain_.empty() && is_sharp_corner(chain_.back(), move)) flush();
  chain_.push_back(move);
}

void tdrilled_engraving::flush() {
  double length = 0;
  for (const telement& move : chain_) length += element_length(move);
  const double steps = std::trunc((length - geo_tolerance) / pitch_) + 2;
  if (!(steps <= most_holes)) refuse(fault::value_out_of_range);
  double carry = 0;
  for (const telement& move : chain_) carry = drill_along(move, carry, length / steps);
  chain_.clear();
  end_before_ = last_place_;
}

double tdrilled_engraving::drill_along(const telement& move, double carry, double step) {
  const double length = element_length(move);
  if (length <= geo_tolerance) {
    drill_at(element_start_point(move));
    return 0;
  }
  // A move that ends before the next hole is due gets none: it would lie beside the contour.
  double t = carry / length;
  for (; t - geo_tolerance <= 1; t += step / length) drill_at(element_point_at(move, t));
  return (t - 1) * length;
}

void tdrilled_engraving::drill_at(const tpoint& place) {
  last_place_ = place;
  if (end_before_ && point_distance(place, *end_before_) <= pitch_ / 4) return;
  if (++holes_ > most_holes) refuse(fault::value_out_of_range);
  drill_(place);
}

}  // namespace kv
