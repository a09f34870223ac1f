#include "post/lathe/mcs/mcs_lathe.hpp"

#include "common/geometry/foundations.hpp"

#include <cmath>

namespace kv {
namespace {

constexpr int forward_is_m4 = 122;

}  // namespace

tpost_controls mcs_controls(std::string_view rest) {
  return lathe_controls(std::string(R"(  check 121 @inverse_rotation_for_threading
  check 122 @m4_standard_direction
  check 123 @constant_cutting_speed
  check 124 @tools_tower
)")
                            .append(rest));
}

tmcs_lathe::tmcs_lathe(tpost_job& of, const tlathe_table& machine, int model_5x0)
    : tlathe_run(of, machine), is_5x0(option(model_5x0)) {}

void tmcs_lathe::post_begin_block(bool /*numbered*/) {
  post_write(":");
  if (!number_blocks) return;
  std::string number;
  append_integer(number, block_number, 3);
  post_write(number += '.');
}

void tmcs_lathe::post_function(int code) {
  post_block([&] {
    post_function_call();
    post_write_m(code);
  });
}

void tmcs_lathe::post_halt(int code, std::string_view comment) {
  post_write_m(code);
  post_comment_line(comment);
  spindle_code = 0;
}

void tmcs_lathe::post_first_move(int offset) {
  tlathe_run::post_first_move(offset);
  if (is_5x0 && cycle_active) post_cycle_approach();
}

void tmcs_lathe::post_tool_change() {
  tblock_use use = block_use();
  bool is_new = tool_record.number != tool_number, other_coolant = tool_record.coolant != coolant_on;
  if (is_new) post_positioning(false);
  post_program_stop(!is_new);
  if (is_new) {
    post_user_block("pre_troca", use);
    post_load_tool(use);
  }
  post_tailstock(tool_record.tailstock);
  bool is_called = post_call_tool(is_new);
  post_user_block("pos_troca", use);
  if (is_called || other_coolant || spindle_code != direction_code()) post_spindle_start(spindle_speed);
  position = {nowhere, nowhere};
  motion_mode = motion_unknown;
}

void tmcs_lathe::post_spindle_start(int /*speed*/) { post_spindle_with_coolant(direction_code()); }

void tmcs_lathe::post_spindle_with_coolant(int code) {
  spindle_code = code;
  if (tool_record.coolant) coolant_on = true;
  post_function(tool_record.coolant ? code + 10 : code);
}

int tmcs_lathe::direction_code() const { return spindle_reversed() != option(forward_is_m4) ? 4 : 3; }

// The operator's block brings the stop from the magazine and leaves it at its position.
void tmcs_lathe::post_bar_stop(bool at_end) {
  if (!at_end) post_positioning(false);
  tlathe_run::post_bar_stop(at_end);
  tool_number = whole_number(bar_stop[0]);
  position = {bar_stop[1], bar_stop[2]};
  comp_side = side_unset;
  motion_mode = motion_unknown;
  spindle_speed = 0;
}

void tmcs_lathe::post_rapid_block(const trapid& move) { post_move(move.to, rapid); }

void tmcs_lathe::post_pause() {
  if (!option(table.options.turret)) return;  // the positioning has stopped already
  post_function(1);
  spindle_code = 0;
}

void tmcs_lathe::post_program_end() {
  post_function(30);
  post_plain_line(":");
}

void tmcs_lathe::post_thread() {
  for (int i = 0; i < thread.starts; ++i)
    post_block([&] {
      double entry_x = thread.cone(thread.first, std::fabs(thread.end - thread.entry(i)));
      post_cycle_call(33);
      post_write_words({{"ROSCA X1 ", x_direction() * entry_x}, {"Z1 ", thread.entry(i)}});
      post_write_words({{"X2 ", x_direction() * thread.at_exit(thread.first)}, {"Z2 ", thread.exit()}});
      post_write_words({{"AFAST ", thread.approach}, {"PASSO ", thread.pitch}, {"PROF ", thread.side * thread.depth}});
      post_write_words({{"ACABAMEN ", 0.05}, {"TIPO ", 1}, {"ANG FER ", thread.angle / 2}});
      post_write_words({{"N PASSA ", 1.0 * thread_passes()}, {"N VAZIO ", 1}, {"ANG SAI ", 0}});
      post_write_word("FERR ", thread.first < 0 ? 1 : 0);
    });
}

void tmcs_lathe::post_drill() {
  bool is_deep = hole.depth() - geo_tolerance > hole.peck;
  post_block([&] {
    post_cycle_call(is_5x0 ? 23 : is_deep ? 74 : 81);
    if (is_5x0) {
      post_write_words({{"Z0 ", position.x}, {"Z1 ", hole.start}, {"PROF ", hole.depth()}, {"INCR ", hole.peck}});
      return post_write("DIAM 0 V.CORTE 0 TEMPO 0");
    }
    post_write_word("PROF ", hole.depth());
    if (is_deep) post_write_words({{"INC ", hole.peck}, {"D_SEG ", hole.approach}});
    post_write_words({{"F ", tool_record.feed_1}, {"TEMPO ", 0}});
    if (is_deep) post_write_words({{"RETORNO ", 0}, {"FR ", 0}});
    post_write_word("ZI ", hole.start);
  });
}

}  // namespace kv
