#include "exchange/cnc/cnc_moves.hpp"

#include "common/geometry/circles.hpp"
#include "common/geometry/foundations.hpp"
#include "drawing/document/object.hpp"

#include <cmath>

namespace kv {

namespace {

void shift(tcnc_move& move, tpoint way) {
  move.start = move.start + way;
  move.end = move.end + way;
  if (move.middle) move.middle = *move.middle + way;
}

constexpr double shortest_move = 0.001 + 1e-9;
constexpr double most_uneven = 0.05 + 1e-9;  // a centre that is farther from one end than from the other lies elsewhere

}  // namespace

bool tcnc_moves::follow(const tcnc_block& block) {
  motion_ = block.motion.value_or(motion_);
  incremental_ = block.incremental.value_or(incremental_);
  compensated_ = block.compensated.value_or(compensated_);
  bool drawn = true;
  if (motion_ != tcnc_motion::none) {
    const tpoint target = place_of(block.target, incremental_);
    drawn = add_move(block, target);
    position_ = target;
  }
  return (drawn && !block.unread) || block.leaves_work;
}

bool tcnc_moves::add_move(const tcnc_block& block, const tpoint& target) {
  using enum tcnc_motion;
  const bool goes_on = point_distance(position_, target) > shortest_move;
  if (motion_ == clockwise || motion_ == counter_clockwise)
    return goes_on ? add_arc(block, target) : block.helical || !turns_whole(block, target);
  if (goes_on && (motion_ == linear || (motion_ == rapid && with_rapids_)))
    moves_.push_back({position_, target, {}, compensated_});
  return true;
}

// An arc that ends where it starts.
bool tcnc_moves::turns_whole(const tcnc_block& block, const tpoint& target) const {
  const bool closes = point_distance(position_, target) < 1e-7;
  if (!block.has_centre()) return closes && block.radius && (block.target.x || block.target.y);
  const tarc arc = arc_about(*centre_of(block, target), target);
  return std::abs(arc.radius) > shortest_move && (closes || std::abs(arc_sweep(arc)) > pi);
}

tpoint tcnc_moves::place_of(const tcnc_place& place, bool incremental) const {
  auto along = [&](const std::optional<tcnc_coordinate>& word, double current) {
    return !word ? current : incremental || word->increment ? current + word->value : word->value;
  };
  return {along(place.x, position_.x), along(place.y, position_.y)};
}

tpoint tcnc_moves::relative_centre(const tcnc_place& words, const tpoint& target) const {
  tpoint way{words.x ? words.x->value : 0, words.y ? words.y->value : 0};
  if (format_.is_lathe()) way.y *= format_.lathe_divisor;  // never a diameter
  if (!format_.zero_padding) return position_ + way;
  // An arc stays within its quadrant, so that its direction tells the signs.
  if (motion_ == tcnc_motion::clockwise) way = -1 * way;
  return position_ + tpoint{target.y > position_.y ? -way.x : way.x, target.x > position_.x ? way.y : -way.y};
}

std::optional<tpoint> tcnc_moves::centre_of(const tcnc_block& block, const tpoint& target) const {
  if (block.has_centre())
    return format_.relative_centre ? relative_centre(block.centre, target) : place_of(block.centre, false);

  constexpr double rounding = 0.003 + 1e-9;               // of both ends and the radius
  const double radius = block.radius.value_or(no_value);  // without one the arc is as good as straight
  const double beyond = point_distance(position_, target) - 2 * std::abs(radius);
  if (beyond > 0 && beyond <= rounding) return middle_of(position_, target);
  circles_through_two_points(position_, target, std::abs(radius));
  if (geo_circles.empty()) return {};
  const bool on_the_right = motion_ == tcnc_motion::clockwise ? radius > 0 : radius < 0;
  return geo_circles[on_the_right ? geo_circles.count() - 1 : 0].centre;
}

tarc tcnc_moves::arc_about(const tpoint& centre, const tpoint& target) const {
  const double radius = point_distance(centre, target);
  return {centre, direction_from(centre, position_), direction_from(centre, target),
          motion_ == tcnc_motion::clockwise ? -radius : radius};
}

bool tcnc_moves::add_arc(const tcnc_block& block, const tpoint& target) {
  const auto centre = centre_of(block, target);
  if (!centre) return false;
  const tarc arc = arc_about(*centre, target);
  const tpoint middle = point_at(*centre, std::abs(arc.radius), arc.start_angle + arc_sweep(arc) / 2);
  moves_.push_back({position_, target, middle, compensated_});
  if (!block.has_centre()) return block.radius.has_value();
  const double uneven = std::abs(point_distance(*centre, position_) - std::abs(arc.radius));
  return uneven <= most_uneven || block.helical || block.other_values;
}

// Controls of format 1 read the last compensated move only for its direction, and don't travel it.
void tcnc_moves::drop_compensated_exits() {
  tpoint offset;
  for (std::size_t k = 0; k < moves_.size(); ++k) {
    tcnc_move& move = moves_[k];
    shift(move, offset);
    move.removed =
        k > 0 && k + 1 < moves_.size() && moves_[k - 1].compensated && move.compensated && !moves_[k + 1].compensated;
    if (move.removed) offset = offset + (move.start - move.end);
  }
}

// They are told the first move of a contour before the uncompensated one that leads to it.
void tcnc_moves::put_compensated_entries_behind() {
  for (std::size_t k = 0; k + 3 < moves_.size(); ++k) {
    tcnc_move &first = moves_[k], &lead = moves_[k + 1];
    if (!first.compensated || lead.compensated || !moves_[k + 2].compensated || !moves_[k + 3].compensated) continue;
    shift(lead, first.start - first.end);
    shift(first, lead.end - lead.start);
  }
}

const std::vector<tcnc_move>& tcnc_moves::finish() {
  if (format_.compensation_clean_up) {
    drop_compensated_exits();
    put_compensated_entries_behind();
  }
  return moves_;
}

}  // namespace kv
