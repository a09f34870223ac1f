#include "post/wire/taper_modes/contour_ways.hpp"

#include "common/geometry/elements.hpp"
#include "post/wire/wire_moves.hpp"

#include <cmath>

namespace kv {

bool follows_turn(tipo_compen side, double turn) {
  const double limit = deg_to_rad(30);
  return side == cp_dir ? turn > -limit : side == cp_esq && turn < limit;
}

bool follows_sine_of_turn(tipo_compen side, double turn) { return follows_turn(side, std::asin(std::sin(turn))); }

tcontour_way way_between(tipo_compen side, const telement& before, const telement& behind, tcorner_test follows) {
  double turn = angle_between(element_end_angle(before, true), element_end_angle(behind, false));
  return follows(side, turn) ? straight : corner;
}

tcontour_way way_in(const telement& previous, const telement& line, const telement& next, tipo_compen side,
                    tcorner_test follows) {
  if (side == cp_sem || is_wire_move(previous) || !is_wire_move(next)) return no_way;
  return way_between(side, line, next, follows);
}

tcontour_way way_out(const telement& previous, const telement& line, const telement& next, tipo_compen side_in_force,
                     tcorner_test follows) {
  if (element_compensation(line) != cp_sem || side_in_force == cp_sem) return no_way;
  if (!is_wire_move(previous) || !breaks_path(next)) return no_way;
  return way_between(side_in_force, previous, line, follows);
}

}  // namespace kv
