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
    : tlathe_words(of, machine.words, of.dialog.checked(machine.options.front_tools)),
      report(find_path(rel_file_name(of.document, of.sequence_number)), of.texts),
      table_(machine) {}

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
  if (point.role == po_troca) tool_change_point_ = point.point;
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
      approach_ = command;
      return;
    case tf_rdir:
    case tf_rxy:
    case tf_ryx:
    case tf_rxyc:
    case tf_ryxc:
      retreat_ = command;
      return;
    case tf_para:
      return post_pause();
    case tf_pocp:
    case tf_recp:
      return post_user_block(command.code == tf_pocp ? "posiciona_contra_ponto" : "recua_contra_ponto", tblock_use::any,
                             std::span(values).first(2));
    case tf_tope:
      bar_stop_ = values;
      bar_stop_due_ = true;
      return;
  }
}

void tlathe_run::dispatch_line(const telement& record) {
  int offset = element_comp_register(record);
  if (operation_start_) post_first_move(record.segment().start, 0, offset);
  post_set_offset(offset);
  post_line(record);
  if (int milliseconds = element_dwell(record)) post_dwell(milliseconds);
}

void tlathe_run::post_line(const telement& record) {
  post_block([&] {
    post_set_motion(is_rapid(record) ? rapido : lento);
    post_set_compensation(element_compensation(record));
    post_write_xy(record.segment().end);
    if (!is_rapid(record)) post_set_feed(element_feed(record));
  });
}

void tlathe_run::post_dwell(int milliseconds) {
  post_block([&] {
    post_write_g(4);
    post_write_number(table_.dwell, milliseconds / 1000.0);
  });
}

void tlathe_run::dispatch_arc(const telement& record) {
  int offset = element_comp_register(record);
  tarc_ends ends = arc_end_points(record.arc());
  if (operation_start_) post_first_move(ends.start, 0, offset);
  post_set_offset(offset);
  if (is_away_from(ends.end, shortest_arc)) post_arc(record);
}

void tlathe_run::post_arc(const telement& record) {
  tarc arc = record.arc();
  auto [start, end] = arc_end_points(arc);
  post_block([&] {
    post_set_arc(arc.radius < 0);
    post_set_compensation(element_compensation(record));
    post_write_xy(end);
    if (option(table_.options.arc_centres)) {
      post_write_axis('I', arc.centre.y - start.y);
      post_write_number('K', arc.centre.x - start.x);
    } else {
      double radius = std::fabs(arc.radius);
      post_write_number(table_.arc_radius, std::fabs(arc_sweep(arc)) < pi ? radius : -radius);
    }
    if (!is_rapid(record)) post_set_feed(element_feed(record));
  });
}

void tlathe_run::dispatch_cycle(const tlathe_cycle& cycle) {
  cycle_record = cycle;
  cycle_active_ = true;
  if (cycle.cycle != cfx_roscar && cycle.cycle != cfx_rosmac && cycle.cycle != cfx_furar) return;
  if (!has_cycle()) refuse(fault::no_such_cycle);
  if (cycle.cycle != cfx_furar) check_above_zero(cycle.pitch);
  if (cycle.cycle == cfx_roscar) {
    check_above_zero(tool_record.pass_depth);
    threads_backwards_ = option(table_.options.reverse_threads);
  }
  begin_cycle();
  if (cycle.cycle == cfx_rosmac) return post_tap();
  if (cycle.cycle == cfx_roscar) post_thread();
  else post_drill();
  position = start_point;
}

void tlathe_run::begin_cycle() {
  const tlathe_cycle& cycle = cycle_record;
  int offset = tool_record.comp_register;
  double start = cycle.start, approach = cycle.approach;
  if (cycle.cycle != cfx_roscar) return post_first_move({start + approach, 0}, tool_record.spindle_limit, offset);
  double a = cycle.external_diameter, b = cycle.internal_diameter;
  double away = (cycle.internal ? -sign_tol(a) : sign_tol(a)) * thread_depth();
  post_first_move({start + sign_tol(start - cycle.end) * approach, thread_diameters().first / 2 + away},
                  post_css_rpm((a + b) / 4), offset);
}

void tlathe_run::post_first_move(const tpoint& start, int speed, int offset) {
  if (!std::exchange(program_started_, true)) {
    post_program_start();
    post_user_block("cabecalho");
    for (const tlathe_command& command : early_commands_) dispatch_command(command);
  }
  post_bar_stop();
  start_point = start;
  post_tool_change(speed);
  post_set_offset(offset);
  post_position_move(approach_, start, false);
  operation_start_ = false;
}

void tlathe_run::post_tool_change(int speed) {
  if (tool_record.number != tool_number) {
    tblock_use use = tool_number == 0 ? tblock_use::first : tblock_use::later;
    post_positioning(false);
    post_program_stop(false);
    post_user_block("pre_troca", use);
    post_load_tool(use);
    post_user_block("pos_troca", use);
    post_tailstock(tool_record.tailstock);
  } else {
    post_program_stop(true);
    post_block([&] { post_comment_line(operation_title); });
  }
  post_spindle_start(speed != 0 ? speed : post_css_rpm(start_point.y));
  post_set_coolant(tool_record.coolant);
  position = {nowhere, nowhere};
}

void tlathe_run::post_set_offset(int offset) {
  if (offset != 0 && offset != tool_offset) post_block([&] { post_write_tool(tool_number, offset); });
}

void tlathe_run::post_positioning(bool at_end) {
  if (tool_number == 0 && !option(table_.options.way_to_first_tool)) return;
  tblock_use use = tool_number == 0 ? tblock_use::first : tblock_use::later;
  post_user_block("pre_posicionamento", use);
  post_position_move(retreat_, tool_change_point_, true);
  post_user_block("pos_posicionamento", use);
  if (at_end || !option(table_.options.turret)) post_set_coolant(false);
  if (at_end) post_tailstock(false);
}

void tlathe_run::post_program_stop(bool with_positioning) {
  constexpr int operator_stop = 199;
  if (!stop_due_) return;
  if (with_positioning) post_positioning(false);
  post_set_coolant(false);
  post_block([&] {
    post_write_m(0);
    post_comment_line(ui_text(job.texts, operator_stop));
  });
  stop_due_ = false;
}

void tlathe_run::post_pause() {
  post_positioning(false);
  post_m_block(0);
  coolant_on = false;
}

void tlathe_run::post_bar_stop() {
  if (std::exchange(bar_stop_due_, false)) post_user_block("tope", tblock_use::any, bar_stop_);
}

void tlathe_run::post_position_move(const tlathe_command& way, const tpoint& to, bool to_tool_change) {
  motion_mode = lento;  // the first block has its motion code
  if (to_tool_change && option(table_.options.reference_return)) return post_reference_return(way);
  auto go = [&](double x, double y, bool is_last = false) {
    tpoint point{x == nowhere ? position.x : x, y == nowhere ? position.y : y};
    if (is_away_from(point, same_place)) post_block([&] { post_rapid_words(point, to_tool_change, is_last); });
  };
  switch (way.code) {
    case tf_pxy:
    case tf_rxy:
      go(to.x, nowhere);
      break;
    case tf_pyx:
    case tf_ryx:
      go(nowhere, to.y);
      break;
    case tf_pxyc:
    case tf_rxyc:
      go(way.value, nowhere);
      go(nowhere, to.y);
      break;
    case tf_pyxc:
    case tf_ryxc:
      go(nowhere, way.value);
      go(to.x, nowhere);
      break;
    default:
      break;
  }
  go(to.x, to.y, true);
}

void tlathe_run::post_rapid_words(const tpoint& to, bool /*to_tool_change*/, bool /*is_last*/) {
  post_set_motion(rapido);
  post_set_compensation(cp_sem);
  post_write_xy(to);
}

void tlathe_run::post_reference_return(const tlathe_command& way) {
  tpoint over = position;
  if (way.code == tf_rxyc) over.x = way.value;
  if (way.code == tf_ryxc) over.y = way.value;
  if (is_away_from(over, same_place)) post_block([&] { post_rapid_words(over, true, false); });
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

int tlathe_run::direction_code() const {
  bool forward = tool_record.reverse != threads_backwards_;
  return forward != option(table_.options.forward_is_m3) ? 3 : 4;
}

int tlathe_run::post_css_rpm(double radius) const {
  constexpr double on_axis = 1e-5;
  double limit = tool_record.spindle_limit, r = std::fabs(radius);
  return whole_number(r > on_axis ? std::min(tool_record.cutting_speed * 1000.0 / (2 * r * pi), limit) : limit);
}

tlathe_run::tthread_diameters tlathe_run::thread_diameters() const {
  double a = cycle_record.external_diameter, b = cycle_record.internal_diameter;
  return cycle_record.internal ? tthread_diameters{b, a} : tthread_diameters{a, b};
}

double tlathe_run::thread_depth() const {
  return std::fabs(double{cycle_record.external_diameter} - cycle_record.internal_diameter) / 2;
}

double tlathe_run::thread_way() const {
  return std::fabs(double{cycle_record.end} - cycle_record.start) + cycle_record.approach + cycle_record.overrun;
}

double tlathe_run::thread_end() const {
  double start = cycle_record.start, end = cycle_record.end, overrun = cycle_record.overrun;
  return end - sign_tol(start - end) * overrun;
}

double tlathe_run::thread_taper() const {
  double change = thread_way() * tangent(cycle_record.taper_angle) * sign_tol(cycle_record.external_diameter);
  return cycle_record.internal ? change : -change;
}

double tlathe_run::drilled_end() const {
  double diameter = tool_record.width, point_angle = tool_record.angle;
  return cycle_record.end - (cycle_record.add_point ? tangent((pi - point_angle) / 2) * diameter / 2 : 0);
}

double tlathe_run::peck() const {
  return cycle_record.pitch > 0 ? cycle_record.pitch : std::fabs(start_point.x - drilled_end());
}

void tlathe_run::dispatch_operation_end(const toperation_end& operation) {
  post_user_block("fim_usinagem");
  report.report_operation_end();
  report.report_point(treport_end::start, start_point);
  report.report_point(treport_end::end, position);
  extents_.add(operation);
  report.report_times(operation);
  operation_start_ = true;
  cycle_active_ = threads_backwards_ = false;
  forget_feed();
}

void tlathe_run::post_sequence_end() {
  post_positioning(true);
  post_spindle_stop();
  post_bar_stop();
  post_user_block("final");
  post_program_end();
  bool front = option(table_.options.front_tools);
  report.report_totals(extents_, line_count_, char_count());
  report.report_tool_table(front ? table_.front_orientation_codes : table_.orientation_codes);
  report.report_notes();
}

void tlathe_run::post_spindle_stop() { post_m_block(5); }

void tlathe_run::post_program_end() { post_m_block(30); }

void tlathe_run::post_end_block() {
  ++line_count_;
  tlathe_words::post_end_block();
}

}  // namespace kv
