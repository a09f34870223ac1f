#include "post/wire/wire_run.hpp"

#include "common/geometry/elements.hpp"
#include "common/sequences/sequence_files.hpp"
#include "common/text/format.hpp"
#include "post/wire/wire_controls.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

namespace kv {
namespace {

constexpr double shortest_arc = 0.003;

bool closes_pairs(const telement& record) { return record.kind() == trnulo || record.kind() == trfio; }

// Number `i` of `count` lines along a move; what is no move stays as it is.
telement piece_of(const telement& move, int i, int count) {
  if (!is_wire_move(move)) return move;
  tpoint start = element_point_at(move, (i - 1.0) / count), end = element_point_at(move, 1.0 * i / count);
  telement piece = move;
  piece.set_kind(sgret);
  piece.set_segment({start, end, direction_from(start, end)});
  return piece;
}

}  // namespace

bool is_wire_move(const telement& record) { return record.kind() == sgret || record.kind() == accir; }

bool ends_cut(const telement& next) {
  return closes_pairs(next) || (next.kind() == trpon && tpoint_record::from(next).role != po_user);
}

twire_run::twire_run(tpost_job& of, const twire_table& machine)
    : twire_words(of, machine.words),
      chord_tolerance(of.chord_tolerance),
      support(read_support(of.dialog)),
      report(find_path(rel_file_name(of.document, of.sequence_number)), of.texts),
      table_(machine) {}

void twire_run::read_next() {
  if (closes_pairs(current)) inclined = false;
  twin = inclined ? sequence.next() : telement{};
  twire_words::read_next();
  match_compensation();
}

void twire_run::match_compensation() {
  // No control has it: the run ends where its word would have to be written.
  constexpr std::uint8_t no_register = 255;
  if (!is_wire_move(current) || !is_wire_move(next) || element_compensation(current) != cp_sem) return;
  bool leads_in = current.kind() == sgret && last_move.kind() == trnulo;
  if (leads_in && element_compensation(next) != cp_sem) return hand_over_compensation(is_wire_move);
  if (test_element_flag(current, flag_joint) || comp_side == cp_sem) return;
  set_element_compensation(current, comp_side);
  set_element_comp_register(current, no_register);
}

void twire_run::dispatch_current() {
  const telement& record = current;
  switch (record.kind()) {
    case sgret:
      return dispatch_line(record);
    case accir:
      return dispatch_arc(record);
    case trstr:
      post_text_record(ttext_record::from(record), report);
      if (ttext_record::from(record).flag == sf_usi) report.report_keep_title(operation_title);
      return;
    case trfio:
      return dispatch_pass(twire_pass::from(record));
    case tralt:
      heights = twire_heights::from(record);
      return;
    case trref:
      return post_reference(treference_point::from(record).point);
    case trpon:
      return dispatch_point(tpoint_record::from(record));
    case trcom:
      return dispatch_command(twire_command::from(record));
    case trnulo:
      return dispatch_operation_end(twire_end::from(record));
    default:
      return;
  }
}

void twire_run::dispatch_pass(const twire_pass& record) {
  pass = record;
  inclined = pass.has_twins();
  entry_technology = pass.entry_technology;
  if (pass.number == 1) link_technology = pass.technology;
  if (contour_pending) report.report_wire_record(pass);
  report.report_keep_wire(pass);
  last_move = {};
  post_pass_start();
}

void twire_run::post_reference(const tpoint& point) {
  position = point;
  wire_in = true;
}

void twire_run::dispatch_point(const tpoint_record& point) {
  switch (point.role) {
    case po_posi:
      return post_move_to_start(point.point, true);
    case po_adic:
      if (next.kind() == trnulo) post_wire_cut(false);
      return post_stop(po_adic);
    case po_user:
      return post_stop(po_user);
    case po_para:
      return post_phase_stop();
    default:
      return;
  }
}

void twire_run::post_phase_stop() {
  post_wire_cut(false);
  post_stop(po_para);
}

void twire_run::dispatch_command(const twire_command& command) {
  switch (command.code) {
    case ef_ret:
      returns_ = true;
      return;
    case ef_scfs:
    case ef_scfu:
    case ef_ccf:
      cuts_each_start_ = command.code == ef_ccf;
      links_cut = command.code == ef_scfu;
      return;
    case ef_mz:
      z_before_ = command.value;
      z_after_ = command.second;
      return;
    default:
      return post_command(command);
  }
}

void twire_run::post_command(const twire_command& command) {
  if (command.code == ef_des) refuse(fault::no_auxiliary_function);
  if (command.code == ef_fol) refuse(fault::no_clearance);
}

void twire_run::dispatch_line(const telement& record) {
  if (has_large_arc()) return split_move(chords() + table_.more_chords);
  begin_move();
  if (is_exit(record)) {
    post_wire_cut(true);
    rethread_ = next.kind() != trnulo;
  }
  post_line(record);
  post_dwell(element_dwell(record));
  last_move = record;
}

void twire_run::dispatch_arc(const telement& record) {
  if (!arc_is_open(record.arc(), shortest_arc)) return;
  if (has_large_arc()) return split_move(chords() + table_.more_chords);
  begin_move();
  post_arc(record);
  post_dwell(element_dwell(record));
  last_move = record;
}

bool twire_run::is_exit(const telement& move) const {
  return is_rapid(move) && element_compensation(move) == cp_sem && (closes_pairs(next) || next.kind() == trpon);
}

bool twire_run::has_large_arc() const {
  return current.kind() == accir && std::fabs(current.arc().radius) >= table_.largest_radius;
}

bool twire_run::is_mixed_pair() const {
  if (pass.operation != ue_2perfis || !is_wire_move(current) || !is_wire_move(twin)) return false;
  if (current.kind() != twin.kind()) return true;
  return current.kind() == accir && sign_tol(current.arc().radius) != sign_tol(twin.arc().radius);
}

int twire_run::chords() const {
  auto count = [&](const telement& move) {
    return move.kind() == accir ? arc_chord_steps(move.arc(), chord_tolerance).count : 1;
  };
  return std::max(count(current), count(twin));
}

void twire_run::split_move(int count) {
  const telement lower = current, upper = twin, behind = next;
  for (int i = 1; i <= count; ++i) {
    current = piece_of(lower, i, count);
    twin = piece_of(upper, i, count);
    next = i < count ? piece_of(lower, i + 1, count) : behind;
    dispatch_current();
  }
  current = lower, twin = upper, next = behind;
}

void twire_run::begin_move() {
  if (contour_pending) begin_contour();
  else if (rethread_) post_wire_thread(pass.operation == ue_2perfis && !stands_at(upper_position));
  if (!inclined) return;
  tpoint start = element_start_point(twin);
  if (are_apart(upper_position, start)) post_upper_move(start);
}

void twire_run::post_upper_move(const tpoint& to) {
  post_block([&] {
    post_set_motion(lento);
    post_point_words({position, to}, {position, position});
  });
}

void twire_run::post_taper_code() {
  double angle = inclined && !pass.taper_edited ? pass.taper_angle : 0;
  if (angle != 0) post_set_taper(ends_cut(next) ? 0 : angle);
}

void twire_run::post_upper_start_block() {
  if (!upper_start_offset) return;
  post_block([&] {
    post_set_motion(rapido);
    post_point_words(contour_start, contour_start);
  });
}

void twire_run::begin_contour() {
  tpoint start = element_start_point(current);
  contour_start = {start, pass.operation == ue_2perfis ? element_start_point(twin) : start};
  upper_start_offset = are_apart(contour_start.lower, contour_start.upper);
  begin_program(start);
  post_before_contour();
  post_move_to_start(start, true);
  post_pending_z_move(z_after_);
  post_contour_head();
  report.report_operation_start(heights, report_block());
  contour_pending = false;
}

void twire_run::begin_program(const tpoint& start) {
  if (!has_position()) position = start;
  if (program_started_) return;
  post_program_start();
  upper_position = program_origin = position;
  program_started_ = true;
}

void twire_run::post_move_to_start(const tpoint& point, bool forced) {
  begin_program({});
  if ((!forced && !returns_) || stands_at(point)) return post_pending_z_move(z_before_);
  post_before_positioning();
  if (wire_in) {
    post_wire_cut(false);
  } else if (links_cut) {
    rethread_ = true;
    post_wire_thread(upper_start_offset);
  }
  post_pending_z_move(z_before_);
  post_positioning(point);
}

void twire_run::post_return() {
  post_move_to_start(program_origin, false);
  if (leans()) post_upright_block();
}

void twire_run::post_pending_z_move(float& way) {
  if (way != 0) post_z_move(std::exchange(way, 0.0f));
}

void twire_run::post_wire_thread(bool askew) {
  if (wire_in || (!cuts_each_start_ && !rethread_)) return;
  post_thread_block(askew);
  wire_in = true;
  rethread_ = false;
}

void twire_run::thread_at_contour() {
  rethread_ = true;
  post_wire_thread(upper_start_offset);
  rethread_ = false;
}

void twire_run::post_wire_cut(bool forced) {
  if (!wire_in || (!cuts_each_start_ && !forced)) return;
  post_cut_block();
  wire_in = false;
}

void twire_run::use_offset(int number, double value) {
  if (!offsets.has_value(number)) offsets.set(number, value);
  if (offsets.differs(number, value)) refuse_offset(fault::offset_clash, number);
  offsets.add_user(number, report.operation_count());
}

void twire_run::refuse_offset(int error, int number) {
  job.operation.append(" ").append(1, table_.offset_letter);
  append_integer(job.operation, number, table_.offset_width);
  refuse(error);
}

int twire_run::move_technology(const telement& move) {
  if (!test_element_flag(move, flag_joint)) entry_technology = 0;
  return entry_technology != 0 ? entry_technology : element_technology(move);
}

void twire_run::post_operation_end() {
  if (!leans()) return;
  post_wire_cut(true);
  post_upright_block();
}

void twire_run::dispatch_operation_end(const twire_end& operation) {
  post_operation_end();
  report.report_operation_end();
  report.report_point(treport_end::start, contour_start.lower);
  report.report_point(treport_end::end, position);
  extents_.add(operation);
  report.report_times(operation);
  last_move = {};
  contour_pending = true;
}

void twire_run::post_sequence_end() {
  post_program_end();
  report.report_totals(extents_, line_count, program_size());
  report_offsets();
  report.report_notes();
}

void twire_run::report_offsets() {
  report.report_offset_values(offsets);
  report.report_offset_users(offsets);
}

}  // namespace kv
