#include "post/lathe/lathe_run.hpp"

#include "common/geometry/elements.hpp"
#include "common/sequences/sequence_files.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

namespace kv {
namespace {

constexpr double same_place = 0.0005, shortest_arc = 0.002;

bool is_move(const telement& e) { return e.kind() == sgret || e.kind() == accir; }

void check_above_zero(double value) {
  if (!(value > 0)) refuse(fault::value_out_of_range);
}

}  // namespace

tlathe_run::tlathe_run(tpost_job& of, const tlathe_table& machine)
    : tlathe_words(of, machine), report(find_path(rel_file_name(of.document, of.sequence_number)), of.texts) {}

void tlathe_run::read_next() {
  tsequence_run::read_next();
  hand_over_compensation(is_move);
}

void tlathe_run::post_dispatch_record(const telement& record) {
  switch (record.kind()) {
    case sgret:
      return dispatch_line(record);
    case accir:
      return dispatch_arc(record);
    case trcfx:
      return dispatch_cycle(tlathe_cycle::from(record));
    case trstr:
      return dispatch_text(ttext_record::from(record));
    case trtor:
      return dispatch_tool(tlathe_tool::from(record));
    case trpon:
      return dispatch_point(tpoint_record::from(record));
    case trcom:
      return dispatch_command(tlathe_command::from(record));
    case trnulo:
      return dispatch_operation_end(toperation_end::from(record));
    default:
      return;
  }
}

void tlathe_run::dispatch_text(const ttext_record& text) {
  post_text_record(text, report);
  if (text.flag == sf_fer) tool_name = text.text;
}

void tlathe_run::dispatch_tool(const tlathe_tool& tool) {
  constexpr int highest = 99;
  tool_record = tool;
  if (tool.number < 1 || tool.number > highest || std::max(tool.comp_register, tool.second_register) > highest)
    refuse(fault::tool_clash);
  if (operation_start_) report.report_tool_description(tool);
  if (!report.report_register_tool(tool, tool_name)) refuse(fault::tool_clash);
}

void tlathe_run::dispatch_point(const tpoint_record& point) {
  if (point.role == po_troca) tool_change_point = point.point;
  else stop_due_ = true;
}

void tlathe_run::dispatch_command(const tlathe_command& command) {
  const std::array values = {command.value, command.second, command.third};
  bool writes_blocks = command.code == tf_para || command.code == tf_pocp || command.code == tf_recp;
  if (writes_blocks && !program_started_) return early_commands_.push_back(command);
  switch (command.code) {
    case tf_pdir:
    case tf_pxy:
    case tf_pyx:
    case tf_pxyc:
    case tf_pyxc:
      approach_way = command;
      return;
    case tf_rdir:
    case tf_rxy:
    case tf_ryx:
    case tf_rxyc:
    case tf_ryxc:
      retreat_way = command;
      return;
    case tf_para:
      post_positioning(false);
      post_pause();
      coolant_on = false;
      return;
    case tf_pocp:
    case tf_recp:
      return post_user_block(command.code == tf_pocp ? "posiciona_contra_ponto" : "recua_contra_ponto", tblock_use::any,
                             std::span(values).first(2));
    case tf_tope:
      bar_stop = values;
      bar_stop_due_ = true;
      return;
  }
}

void tlathe_run::dispatch_line(const telement& record) {
  int offset = element_comp_register(record);
  if (operation_start_) begin_operation(record.segment().start, 0, offset);
  post_set_offset(offset);
  post_line(record);
  if (int milliseconds = element_dwell(record)) post_dwell(milliseconds);
}

void tlathe_run::post_line(const telement& record) {
  post_move(record.segment().end, element_feed(record), element_compensation(record));
}

void tlathe_run::post_move(const tpoint& to, double feed_per_turn, tipo_compen side) {
  if (table.compensation_block) post_compensation_block(side);
  post_block([&] {
    post_set_motion(feed_per_turn >= rapid ? rapido : lento);
    post_set_compensation(side);
    post_write_xy(to);
    if (motion_mode != rapido) post_set_feed(feed_per_turn);
  });
}

void tlathe_run::post_dwell(int milliseconds) {
  post_block([&] {
    post_write_g(4);
    post_write_number(table.dwell, milliseconds / 1000.0);
  });
}

void tlathe_run::dispatch_arc(const telement& record) {
  int offset = element_comp_register(record);
  tarc_ends ends = arc_end_points(record.arc());
  if (operation_start_) begin_operation(ends.start, 0, offset);
  post_set_offset(offset);
  if (is_away_from(ends.end, shortest_arc)) post_arc(record);
}

void tlathe_run::post_arc(const telement& record) {
  tarc arc = record.arc();
  auto [start, end] = arc_end_points(arc);
  bool is_half_circle = !(std::fabs(arc_sweep(arc)) < pi);
  if (table.compensation_block) post_compensation_block(element_compensation(record));
  post_block([&] {
    post_set_arc(arc.radius < 0);
    post_set_compensation(element_compensation(record));
    post_write_xy(end);
    if (arc_by_centre(is_half_circle)) post_arc_centre(arc.centre, start);
    else post_write_word(table.arc_radius, is_half_circle ? -std::fabs(arc.radius) : std::fabs(arc.radius));
    if (!is_rapid(record)) post_set_feed(element_feed(record));
  });
}

bool tlathe_run::arc_by_centre(bool /*is_half_circle*/) const { return is_on(table.options.arc_centres); }

void tlathe_run::post_arc_centre(const tpoint& centre, const tpoint& start) {
  post_write_axis('I', centre.y - start.y);
  post_write_number('K', centre.x - start.x);
}

void tlathe_run::dispatch_cycle(const tlathe_cycle& cycle) {
  cycle_record = cycle;
  cycle_active = true;
  if (cycle.cycle != cfx_roscar && cycle.cycle != cfx_rosmac && cycle.cycle != cfx_furar) return;
  thread = {cycle, tool_record};
  hole = {cycle, tool_record};
  if (!has_cycle()) refuse(fault::no_such_cycle);
  if (cycle.cycle != cfx_furar) check_above_zero(cycle.pitch);
  if (cycle.cycle == cfx_roscar) {
    check_above_zero(thread.pass);
    begin_operation({thread.entry(), thread_start_radius()}, post_css_rpm((thread.first + thread.last) / 4),
                    tool_record.comp_register);
    post_thread();
  } else {
    begin_operation({hole.entry(), 0}, tool_record.spindle_limit, tool_record.comp_register);
    if (cycle.cycle == cfx_rosmac) post_tap();
    else post_drill();
  }
  after_cycle();
}

double tlathe_run::thread_start_radius() const {
  return thread.first / 2 + thread.side * sign_tol(cycle_record.external_diameter) * thread.depth;
}

void tlathe_run::after_cycle() {
  if (!in_cycle(cfx_rosmac)) position = start_point;
}

void tlathe_run::post_pecks(const std::vector<double>& depths, bool out_of_hole) {
  for (const double& z : depths) {
    post_move({z, 0}, tool_record.feed_1);
    if (&z == &depths.back()) return;
    if (out_of_hole) post_move({hole.entry(), 0}, rapid);
    post_move({z + hole.approach, 0}, rapid);
  }
}

void tlathe_run::post_thread_passes(double start_z, const std::function<void()>& post_cut) {
  int count = thread.falling_passes();
  for (int pass = 1; pass <= count; ++pass) {
    double left = (thread.first - thread.last) / 2 * (1 - std::sqrt(static_cast<double>(pass) / count));
    post_move({start_z, thread.at_entry(thread.last) / 2 + left}, rapid);
    post_block(post_cut);
    position = {nowhere, nowhere};
    motion_mode = desconhecido;
    post_move({thread.exit(), start_point.y + thread.slope * thread.way()}, rapid);
    post_move({start_z, start_point.y}, rapid);
  }
}

void tlathe_run::begin_operation(const tpoint& start, int speed, int offset) {
  if (!std::exchange(program_started_, true)) {
    post_program_start();
    post_user_block("cabecalho");
    for (const tlathe_command& command : early_commands_) dispatch_command(command);
  }
  if (std::exchange(bar_stop_due_, false)) post_bar_stop(false);
  start_point = start;
  start_speed = speed != 0 ? speed : post_css_rpm(start.y);
  post_first_move(offset);
  operation_start_ = false;
}

void tlathe_run::post_comment_lines() {
  post_comment_as_block(job.sequence_time);
  post_comment_block();
}

void tlathe_run::post_first_move(int offset) {
  post_tool_change();
  // The same tool after a T00 has lost its offset.
  post_set_offset(offset == 0 && tool_offset == 0 ? tool_record.comp_register : offset);
  post_position_move(approach_way, start_point, false);
}

void tlathe_run::post_tool_change() {
  if (tool_record.number != tool_number) {
    tblock_use use = block_use();
    post_positioning(false);
    post_program_stop(false);
    post_user_block("pre_troca", use);
    post_load_tool(use);
    post_user_block("pos_troca", use);
    post_tailstock(tool_record.tailstock);
  } else {
    post_program_stop(true);
    post_same_tool();
  }
  post_spindle_start(start_speed);
  post_set_coolant(tool_record.coolant);
  position = {nowhere, nowhere};
}

void tlathe_run::post_load_tool(tblock_use /*use*/) {
  post_block([&] {
    post_write_tool(tool_record.number, tool_record.comp_register);
    if (option(table.options.change_with_m6)) post_write_m(6);
    post_comment_line(tool_name);
  });
}

void tlathe_run::post_operation_title(int stop_code) {
  post_block([&] {
    if (tool_number != 0 && !option(table.options.turret)) post_write_m(stop_code);
    post_comment_line(operation_title);
  });
}

void tlathe_run::post_same_tool() { post_comment_as_block(operation_title); }

void tlathe_run::post_set_offset(int offset) {
  if (offset != 0 && offset != tool_offset) post_block([&] { post_write_tool(tool_number, offset); });
}

void tlathe_run::post_positioning(bool at_end) {
  if (tool_number == 0 && !option(table.options.way_to_first_tool)) return;
  post_user_block("pre_posicionamento", block_use());
  post_position_move(retreat_way, tool_change_point, true);
  post_user_block("pos_posicionamento", block_use());
  if (at_end || !option(table.options.turret) || !table.turret_keeps_coolant) post_switch_off(at_end);
  if (at_end) post_tailstock(false);
}

void tlathe_run::post_switch_off(bool /*at_end*/) { post_set_coolant(false); }

void tlathe_run::post_program_stop(bool with_positioning) {
  if (!std::exchange(stop_due_, false)) return;
  if (with_positioning) post_positioning(false);
  post_operator_stop();
}

void tlathe_run::post_operator_stop() {
  if (table.stop_ends_coolant) post_set_coolant(false);
  post_block([&] {
    post_write_m(0);
    post_comment_line(stop_text());
  });
}

std::string tlathe_run::stop_text() const {
  constexpr int operator_stop = 199;
  return std::string(ui_text(job.texts, operator_stop));
}

void tlathe_run::post_pause() { post_m_block(0); }

void tlathe_run::post_bar_stop(bool /*at_end*/) { post_user_block("tope", tblock_use::any, bar_stop); }

void tlathe_run::post_position_move(const tlathe_command& way, const tpoint& to, bool to_tool_change) {
  if (table.rapid_code_again) motion_mode = lento;
  if (to_tool_change && is_on(table.options.reference_return)) return post_reference_return(way);
  cancel_due_ = to_tool_change && option(table.options.cancel_offset);
  auto go = [&](double x, double y, auto step, char axis) {
    post_rapid({{x == nowhere ? position.x : x, y == nowhere ? position.y : y}, step, axis, to_tool_change});
  };
  switch (way.code) {
    case tf_pxy:
    case tf_rxy:
      go(to.x, nowhere, trapid::one_axis, 'X');
      break;
    case tf_pyx:
    case tf_ryx:
      go(nowhere, to.y, trapid::one_axis, 'Y');
      break;
    case tf_pxyc:
    case tf_rxyc:
      go(way.value, nowhere, trapid::clearance, 'X');
      go(nowhere, to.y, trapid::after_clearance, 'Y');
      break;
    case tf_pyxc:
    case tf_ryxc:
      go(nowhere, way.value, trapid::clearance, 'Y');
      go(to.x, nowhere, trapid::after_clearance, 'X');
      break;
    default:
      break;
  }
  go(to.x, to.y, trapid::last, 0);
}

void tlathe_run::post_rapid(const trapid& move) {
  if (is_away_from(move.to, same_place)) post_rapid_block(move);
}

void tlathe_run::post_rapid_block(const trapid& move) {
  if (table.compensation_block) post_compensation_block(cp_sem);
  post_block([&] { post_rapid_words(move.to); });
}

void tlathe_run::post_rapid_words(const tpoint& to) {
  post_set_motion(rapido);
  post_set_compensation(cp_sem);
  post_write_xy(to);
}

bool tlathe_run::cancels_offset() {
  if (cancel_due_) tool_offset = 0;
  return std::exchange(cancel_due_, false);
}

void tlathe_run::post_reference_return(const tlathe_command& way) {
  tpoint over = position;
  if (way.code == tf_rxyc) over.x = way.value;
  if (way.code == tf_ryxc) over.y = way.value;
  if (is_away_from(over, same_place)) post_move(over, rapid);
  auto go = [&](std::string_view axes) {
    post_block([&] {
      post_set_motion(rapido);
      post_set_compensation(cp_sem);
      post_write_g(28);
      for (char axis : axes) post_write_number(axis, 0);
    });
  };
  bool along_first = way.code == tf_rxy || way.code == tf_ryxc,
       across_first = way.code == tf_ryx || way.code == tf_rxyc;
  if (along_first) go("W");
  go(along_first || across_first ? "U" : "UW");
  if (across_first) go("W");
}

bool tlathe_run::spindle_reversed() const {
  return tool_record.reverse != (in_cycle(cfx_roscar) && option(table.options.reverse_threads));
}

int tlathe_run::direction_code() const { return spindle_reversed() != is_on(table.options.forward_is_m3) ? 3 : 4; }

int tlathe_run::post_css_rpm(double radius) const {
  constexpr double on_axis = 1e-5;
  double limit = tool_record.spindle_limit, r = std::fabs(radius);
  return whole_number(r > on_axis ? std::min(tool_record.cutting_speed * 1000.0 / (2 * r * pi), limit) : limit);
}

int tlathe_run::mean_speed() const {
  return post_css_rpm((tool_record.largest_radius + tool_record.smallest_radius) / 2);
}

void tlathe_run::dispatch_operation_end(const toperation_end& operation) {
  post_operation_end();
  report.report_operation_end();
  report.report_point(treport_end::start, start_point);
  report.report_point(treport_end::end, position);
  extents_.add(operation);
  report.report_times(operation);
  operation_start_ = true;
  cycle_active = false;
}

void tlathe_run::post_operation_end() {
  post_user_block("fim_usinagem");
  if (table.feed_again) forget_feed();
}

void tlathe_run::post_sequence_end() {
  post_positioning(true);
  post_spindle_stop();
  if (bar_stop_due_) post_bar_stop(true);
  post_user_block("final");
  post_program_end();
  report.report_totals(extents_, line_count_, program_size());
  report.report_tool_table(x_direction() < 0 ? table.orientations.in_front : table.orientations.behind);
  report.report_notes();
}

void tlathe_run::post_spindle_stop() {
  post_m_block(5);
  spindle_code = 0;
}

void tlathe_run::post_program_end() { post_m_block(30); }

std::int64_t tlathe_run::program_size() const { return char_count(); }

void tlathe_run::post_end_block() {
  ++line_count_;
  tlathe_words::post_end_block();
}

}  // namespace kv
