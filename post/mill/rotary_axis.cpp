#include "post/mill/rotary_axis.hpp"

#include "common/geometry/elements.hpp"
#include "common/records/milling.hpp"
#include "common/text/expression.hpp"
#include "post/engine/post_error.hpp"

#include <cmath>
#include <string>

namespace kv {
namespace {

constexpr int base_radius_field = 108;
constexpr double largest_radius = 10000, no_angle = 0.0005, same_offset = 1e-9;

double read_base_radius(const tdialog& dialog) {
  tevaluation radius = evaluate_expression(dialog.text(base_radius_field));
  if (radius.error == 0 && !(radius.value >= 0 && radius.value <= largest_radius))
    radius.error = fault::value_out_of_range;
  if (radius.error != 0) throw tpost_error{radius.error, base_radius_field};
  return radius.value;
}

char read_letter(const tdialog& dialog) {
  std::string letter = dialog.text(107);
  return letter.empty() ? 'A' : letter[0];
}

// Whether it can run along a contour.
bool has_side(const telement& e) { return is_milling_move(e) || e.kind() == trram; }

double direction_of(const telement& move, bool at_end) {
  if (move.kind() != trram) return element_end_angle(move, at_end);
  auto [start, end] = tramp::from(move);
  return direction_from({start.x, start.y}, {end.x, end.y});
}

int side_of(const telement& move) {
  tipo_compen side = element_compensation(move);
  return side == cp_dir ? 1 : side == cp_esq ? -1 : 0;
}

}  // namespace

trotary_axis::trotary_axis(const tdialog& dialog)
    : base_radius(read_base_radius(dialog)),
      wrap_x(dialog.checked(105)),
      radius_offset(dialog.checked(109)),
      inverse(dialog.checked(110)),
      incremental(dialog.checked(111)),
      f4k(dialog.checked(117)),
      rotary_letter(read_letter(dialog)) {}

void trotary_axis::restart() {
  last_coordinate_ = 0;
  is_absolute_ = starts_absolute;
}

void trotary_axis::turn_table(double degrees) {
  table_ = degrees;
  has_turned_ = !incremental || starts_absolute;
  if (starts_absolute) last_coordinate_ = 0;
}

double trotary_axis::rotary_angle(double coordinate) {
  bool absolute = std::exchange(is_absolute_, false) || !incremental;
  double way = incremental ? coordinate - last_coordinate_ : coordinate;
  if (inverse && std::fabs(way) > no_angle) way = -way;
  last_coordinate_ = coordinate;
  return rad_to_deg(way / base_radius) + (absolute ? table_ : 0);
}

double trotary_axis::rotary_feed(double feed, double direction) const {
  double degrees = rad_to_deg(1 / base_radius);  // for each millimetre of the wrapped axis
  double across = std::sin(direction), along = std::cos(direction);
  return feed / (wrap_x ? std::hypot(across, along / degrees) : std::hypot(across / degrees, along));
}

void trotary_axis::rotary_check_record(telement& current, const telement& next, int outline, bool pocket) {
  if (current.kind() == trcir) offset_ = side_current_ = side_next_ = 0;  // a hole lies beside nothing
  if (!has_side(current)) return;
  if (!radius_offset) {
    if (element_compensation(current) != cp_sem) refuse(fault::compensated_rotary_move);
    return;
  }
  if (pocket) {
    side_current_ = side_next_ = -outline;
    return;
  }
  side_current_ = side_of(current);
  side_next_ = has_side(next) ? side_of(next) : 0;
  set_element_compensation(current, cp_sem);
}

double trotary_axis::rotary_radius_offset(const telement& current, const telement& next, double radius) {
  if (!has_side(current)) return offset_;
  auto beside = [&](const telement& move, bool at_end, int side) {
    if (side == 0 || !has_side(move)) return 0.0;
    double angle = direction_of(move, at_end) - side * pi / 2;
    return radius * (wrap_x ? std::cos(angle) : std::sin(angle));
  };
  double here = beside(current, true, side_current_), there = beside(next, false, side_next_);
  bool further = std::fabs(there) > std::fabs(here) + same_offset;
  return offset_ = further ? there : here;
}

}  // namespace kv
