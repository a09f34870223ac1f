#include "post/wire/increments/incremental_run.hpp"

#include "common/geometry/elements.hpp"

#include <cmath>
#include <cstdlib>

namespace kv {

tincremental_run::tincremental_run(tpost_job& of, const twire_table& table, const tstep_size& step)
    : twire_run(of, table), step_(step) {
  words.code_width = 2;
  words.separator = "";
}

std::int64_t tincremental_run::steps_of(double length) const {
  return whole_steps(length / step_.unit * step_.steps, 0);
}

tpoint tincremental_run::on_grid(const tpoint& point) const {
  auto rounded_place = [&](double place) { return static_cast<double>(steps_of(place)) * step_.unit / step_.steps; };
  return {rounded_place(point.x), rounded_place(point.y)};
}

std::int64_t tincremental_run::steps_to(char axis, double place) {
  double& last = axis == 'X' ? position.x : position.y;
  const std::int64_t steps = steps_of(place), way = steps - steps_of(last);
  last = static_cast<double>(steps) * step_.unit / step_.steps;
  return way;
}

std::string tincremental_run::signed_steps(std::int64_t steps) {
  std::string text(1, steps < 0 ? '-' : '+');
  append_integer(text, std::abs(steps), 6);
  return text;
}

double tincremental_run::turn_to_next() const {
  return -normalize_angle(element_end_angle(current, true) - element_end_angle(next, false));
}

bool tincremental_run::inside_contour() const {
  return is_wire_move(current) && is_wire_move(next) && !is_lead(current) && !is_lead(next);
}

void tincremental_run::post_move_to_start(const tpoint& point, bool forced) {
  if (!has_position()) position = point;
  const double half_step = step_.unit / step_.steps / 2;
  const bool is_there = std::fabs(point.x - position.x) < half_step && std::fabs(point.y - position.y) < half_step;
  twire_run::post_move_to_start(is_there ? position : point, forced);
}

}  // namespace kv
