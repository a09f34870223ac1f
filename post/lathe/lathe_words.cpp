#include "post/lathe/lathe_words.hpp"

#include "post/lathe/lathe_controls.hpp"

#include <array>
#include <cmath>
#include <cstddef>
#include <string>
#include <utility>

namespace kv {
namespace {

// Less than half a step of the last decimal.
bool is_same(double a, double b, int decimals) {
  constexpr std::array half_steps = {0.5, 0.05, 0.005, 0.0005, 0.00005, 0.000005};
  return std::fabs(a - b) < half_steps.at(static_cast<std::size_t>(decimals));
}

}  // namespace

tlathe_words::tlathe_words(tpost_job& of, const tword_table& table, bool front_tools)
    : tsequence_run(of, table, maq_torno),
      x_factor(front_tools ? -2 : 2),
      settings(of.ini, of.dialog.text(choice_of_set)),
      front_tools_(front_tools) {
  motion_mode = lento;
  comp_side = cp_indef;
}

void tlathe_words::post_write_axis(char axis, double value) {
  if (axis == 'I') return post_write_number('I', value * x_direction());
  bool along = axis == 'X';
  double last = std::exchange(along ? position.x : position.y, value);
  if (is_same(last, value, words.number.decimals)) return;
  if (along) post_write_number('Z', value);
  else post_write_number('X', value * x_factor);
}

void tlathe_words::post_write_xy(const tpoint& point) {
  post_write_axis('Y', point.y);
  post_write_axis('X', point.x);
}

void tlathe_words::post_set_arc(bool clockwise) { post_set_motion(clockwise != front_tools_ ? horario : anti_horario); }

void tlathe_words::post_set_compensation(tipo_compen side) {
  if (front_tools_ && (side == cp_esq || side == cp_dir)) side = side == cp_esq ? cp_dir : cp_esq;
  tsequence_run::post_set_compensation(side);
}

void tlathe_words::post_set_feed(double value) {
  if (value != last_feed_) post_write_number('F', value);
  last_feed_ = value;
}

void tlathe_words::post_write_speed(int speed) {
  spindle_speed = speed;
  post_write_int('S', speed);
}

void tlathe_words::post_write_tool(int tool, int offset) {
  constexpr int two_digits = 100;
  post_write_int('T', tool % two_digits * two_digits + offset % two_digits, 4);
  tool_number = tool, tool_offset = offset;
}

void tlathe_words::post_set_coolant(bool on) {
  if (std::exchange(coolant_on, on) != on) post_m_block(on ? 8 : 9);
}

void tlathe_words::post_tailstock(bool on) {
  if (std::exchange(tailstock_on_, on) != on) post_user_block(on ? "liga_contra_ponto" : "desliga_contra_ponto");
}

void tlathe_words::post_user_block(std::string_view name, tblock_use use, std::span<const float> values) {
  for (int i = 1;; ++i) {
    std::string line = settings.lathe_user_block_line(name, use, i, values);
    if (line.empty()) return;
    post_block([&] { post_write(line); });
  }
}

bool tlathe_words::is_away_from(const tpoint& point, double distance) const {
  return std::fabs(position.x - point.x) > distance || std::fabs(position.y - point.y) > distance;
}

}  // namespace kv
