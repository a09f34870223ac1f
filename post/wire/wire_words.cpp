#include "post/wire/wire_words.hpp"

#include "common/geometry/foundations.hpp"

#include <cmath>
#include <utility>

namespace kv {
namespace {

constexpr double same_place = 0.0005;

bool is_same(double a, double b) { return std::fabs(a - b) < same_place; }

}  // namespace

bool are_apart(const tpoint& a, const tpoint& b) { return std::hypot(a.x - b.x, a.y - b.y) > same_place; }

twire_words::twire_words(tpost_job& of, const tword_table& table) : tsequence_run(of, table, maq_erosao) {
  block_number = 1;
  comp_side = cp_indef;
}

void twire_words::post_begin_block(bool numbered) {
  int number = block_number;
  tsequence_run::post_begin_block(numbered);
  block_number = number + 1;
}

void twire_words::post_end_block() {
  int number = block_number;
  tsequence_run::post_end_block();
  block_number = number;
  ++line_count;
}

bool twire_words::stands_at(const tpoint& point) const {
  // The position is rounded: a point between two steps lies just so far away.
  constexpr double away = same_place + 1e-9;
  return std::fabs(position.x - point.x) < away && std::fabs(position.y - point.y) < away;
}

void twire_words::post_write_axis(char axis, double value) {
  value = round_to(value, words.number.decimals);
  bool unchanged = (axis == 'I' || axis == 'J') && is_same(value, 0);
  if (axis == 'X' || axis == 'Y')
    unchanged = is_same(std::exchange(axis == 'X' ? position.x : position.y, value), value);
  if (axis == 'U' || axis == 'V') {
    double last = std::exchange(axis == 'U' ? uv.x : uv.y, value);
    if (incremental_uv) value -= last;
  }
  if (!unchanged || force_words) post_write_number(axis, value);
}

void twire_words::post_point_words(const tguides& end, const tguides& centre) {
  bool is_arc = motion_mode == horario || motion_mode == anti_horario;
  tpoint way = centre.lower - position;
  post_write_axis('X', end.lower.x);
  post_write_axis('Y', end.lower.y);
  if (is_arc) {
    post_write_axis('I', way.x);
    post_write_axis('J', way.y);
  }
  if (with_uv()) {
    post_write_axis('U', end.upper.x - end.lower.x);
    post_write_axis('V', end.upper.y - end.lower.y);
    if (is_arc) {
      post_write_axis('K', centre.upper.x - centre.lower.x);
      post_write_axis('L', centre.upper.y - centre.lower.y);
    }
  }
  upper_position = end.upper;
}

void twire_words::post_point_words(const tpoint& end) {
  post_write_axis('X', end.x);
  post_write_axis('Y', end.y);
  upper_position = end;
}

bool twire_words::with_uv() const { return inclined && (pass.taper_edited || pass.operation == ue_2perfis); }

void twire_words::post_upright_block() {
  post_block([&] {
    post_set_motion(rapido);
    post_write_axis('U', 0);
    post_write_axis('V', 0);
  });
}

void twire_words::post_set_taper(double angle) {
  if (angle == last_taper_) return;
  int side = sign_tol(angle);
  post_write_g(side == 0 ? 50 : side > 0 ? 51 : 52);
  taper_due_ = true;
  last_taper_ = angle;
}

void twire_words::post_taper_angle() {
  if (std::exchange(taper_due_, false)) post_write_number(taper_letter, std::fabs(rad_to_deg(last_taper_)));
}

void twire_words::post_z_move(double way) {
  post_block([&] {
    post_write_g(91);
    post_set_motion(rapido);
    post_write_number('Z', way);
  });
  post_g_block(90);
}

void twire_words::post_dwell(int milliseconds) {
  if (milliseconds == 0) return;
  post_block([&] {
    post_write_g(4);
    post_write_number('X', milliseconds / 1000.0);
  });
}

}  // namespace kv
