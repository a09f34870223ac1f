#include "post/mill/iso/iso_run.hpp"

#include "common/text/format.hpp"
#include "post/mill/iso/iso_controls.hpp"

#include <algorithm>
#include <cstdlib>
#include <string>

namespace kv {

tcoolant_supply coolant_supply(std::string_view tool_name) {
  std::string name = remove_blanks(upper_str(tool_name));
  bool both = name.find("(REI)") != std::string::npos, inside = name.find("(RI)") != std::string::npos;
  return {.outside = both || !inside, .inside = both || inside};
}

tiso_run::tiso_run(tpost_job& of, const tmilling_table& table, const tiso_table& iso_table)
    : tmilling_run(of, table), iso(iso_table) {
  block_number = iso.head.first_block;
}

// The program's frame

void tiso_run::post_program_start() {
  const tiso_head& head = iso.head;
  if (head.percent) post_plain_line("%");
  std::string number(head.before_number);
  if (!number.empty()) number.append(padded_program_number(head.digits)).append(head.behind_number);
  post_plain_line(number, job.comment);
  if (head.date_numbered) post_begin_block();
  post_plain_line("", job.sequence_time);
  post_head_comments();
  if (head.numbering == tnumbering_start::before_codes) block_number = 1;
  tiso_run::post_modal_block();
  if (head.numbering == tnumbering_start::behind_codes) block_number = 1;
}

void tiso_run::post_head_comments() { post_comment_block(); }

void tiso_run::post_modal_block() { post_blocks(iso.head.codes, {int_to_str(axes.plane_code)}); }

void tiso_run::post_halt() {
  modal_block_due = option(iso.options.stop_with_m30);
  if (modal_block_due) length_offset = radius_offset = 0;  // M30 cancels both
  post_m_block(modal_block_due ? 30 : 0);
}

void tiso_run::post_program_end() {
  post_park();
  post_blocks(iso.end.codes);
  if (iso.end.percent) post_plain_line("%");
}

int tiso_run::post_loop_target() {
  if (words.blocks.wrap == 0) return tmilling_run::post_loop_target();
  whole_block_ = block_number;
  loop_targets_.insert(block_number * words.blocks.step);
  return block_number * words.blocks.step;
}

void tiso_run::post_begin_block(bool numbered) {
  if (block_number == whole_block_) post_write_int('N', block_number * words.blocks.step);
  else if (!loop_targets_.contains(block_label(block_number))) tmilling_run::post_begin_block(numbered);
}

// Tools

void tiso_run::post_load_tool() {
  post_leave_work();
  if (tool_number != 0 || iso.tool_change.first_timed) time.time_add_tool_change();
  post_tool_blocks();
  post_speed_block();
  if (option(iso.options.high_speed)) post_high_speed_on();
  if (option(iso.options.pre_selection)) post_next_tool();
}

void tiso_run::post_same_tool() {
  tmilling_run::post_same_tool();
  // A stop has switched it off.
  if (option(iso.options.high_speed) && !comes_from_cut()) post_high_speed_on();
}

void tiso_run::post_tool_blocks() {
  post_block([&] { post_named_tool(true); });
}

void tiso_run::post_tool_block(int tool) {
  post_block([&] { post_tool_word(tool); });
}

void tiso_run::post_stop_for_tool() {
  post_block([&] {
    post_write_m(0);
    post_comment_line(tool_record.name);
  });
}

void tiso_run::post_next_tool() {
  if (int tool = tool_to_prepare(); tool != 0) post_tool_block(tool);
}

void tiso_run::post_high_speed_on() { post_blocks("G05.1 Q1 R@ ", {int_to_str(high_speed_level(job.dialog))}); }

void tiso_run::post_high_speed_off() {
  if (option(iso.options.high_speed)) post_blocks("G05.1 Q0");
}

void tiso_run::post_tool_change_retract(bool at_end) {
  post_high_speed_off();
  tmilling_run::post_tool_change_retract(at_end);
}

void tiso_run::post_change_position_words() {
  tmilling_run::post_change_position_words();
  if (!magazine && iso.tool_change.position_stop >= 0) post_write_m(iso.tool_change.position_stop);
}

void tiso_run::post_coolant_block(bool on) {
  if (!on || !iso.tool_change.coolant_markers) return tmilling_run::post_coolant_block(on);
  tcoolant_supply supply = coolant_supply(tool_record.name);
  if (supply.inside) post_m_block(7);
  if (supply.outside) post_m_block(8);
  coolant_on = true;
}

// Fixed cycles

void tiso_run::post_cycle_start() {
  if (iso.cycles.return_code != 0) post_g_block(iso.cycles.return_code);
}

void tiso_run::post_drill_point(const thole& hole) {
  if (iso.cycles.rigid_tapping && taps_rigidly())
    post_block([&] {
      post_write_m(29);
      post_write_int('S', std::abs(tool_record.spindle_speed()));
    });
  tmilling_run::post_drill_point(hole);
}

int tiso_run::drilling_code(const thole& hole) const {
  if (!pecks(hole)) return dwells() ? 82 : 81;
  return iso.cycles.breaks_chips && !cycle_record.full_retract ? 73 : 83;
}

int tiso_run::boring_code() const {
  bool down = cycle_record.feed_down, up = cycle_record.feed_up;
  tboring_codes codes;
  if (down && up) codes = {85, 89};
  else if (down) codes = iso.cycles.feed_down;
  else if (up) codes = iso.cycles.feed_up;
  int code = dwells() ? codes.with_dwell : codes.plain;
  if (code == 0 && iso.cycles.refuses_boring) refuse(fault::no_such_cycle);
  return code;
}

void tiso_run::post_cycle_head(int code, const thole& hole) {
  if (code != 0) post_write_g(code);
  if (iso.cycles.place == thole_place::behind_code) post_hole_xy(hole);
  post_hole_heights(hole);
}

void tiso_run::post_cycle_feed(double cycle_feed, const thole& hole) {
  if (iso.cycles.place == thole_place::before_feed) post_hole_xy(hole);
  post_write_number('F', cycle_feed);
  if (iso.cycles.place == thole_place::at_end) post_hole_xy(hole);
}

void tiso_run::post_dwell() {
  if (iso.cycles.milliseconds) post_write_int('P', whole_number(cycle_record.dwell * 1000.0));
  else post_write_number('P', cycle_record.dwell);
}

void tiso_run::post_shift(int code, const thole& hole) {
  const tboring_shift& shift = iso.cycles.shift;
  if (code == 0 || std::ranges::count(shift.codes, code) == 0) return;
  if (shift.letter == 'I') post_centre_word('I', shift.share * hole.radius);
  else post_write_number(shift.letter, shift.share * hole.radius);
}

void tiso_run::post_drill(const thole& hole) {
  post_cycle_head(drilling_code(hole), hole);
  if (pecks(hole)) post_write_number('Q', cycle_record.largest_peck);
  else if (dwells()) post_dwell();
  post_cycle_feed(cycle_record.feed, hole);
}

void tiso_run::post_bore(const thole& hole) {
  int code = boring_code();
  post_cycle_head(code, hole);
  post_boring_words(code, hole);
  post_cycle_feed(cycle_record.feed, hole);
}

void tiso_run::post_boring_words(int code, const thole& hole) {
  post_shift(code, hole);
  if (dwells() || (code == 86 && iso.cycles.milliseconds)) post_dwell();
}

void tiso_run::post_tap(const thole& hole) {
  post_cycle_head(tapping_code(), hole);
  post_cycle_feed(iso.cycles.pitch_as_feed ? thread_pitch(hole) : tapping_feed(hole), hole);
}

}  // namespace kv
