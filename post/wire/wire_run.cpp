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

constexpr double shortest_arc = 0.003, shortest_line = 0.0005;

}  // namespace

twire_run::twire_run(tpost_job& of, const twire_table& machine)
    : twire_words(of, machine.words, machine.axes),
      rules(machine),
      chord_tolerance(of.chord_tolerance),
      support(machine.has_support ? read_support(of.dialog) : 0),
      report(find_path(rel_file_name(of.document, of.sequence_number)), of.texts, machine.report.units) {}

void twire_run::process() {
  std::optional<tpost_error> failed;
  auto follow_sequence = [&] {
    try {
      twire_words::process();
    } catch (const tpost_error& error) {
      failed = error;
    }
  };
  if (rules.body_waits) post_part(body, follow_sequence);
  else follow_sequence();
  post_join_parts();
  if (failed) throw *failed;
}

void twire_run::read_next() {
  if (ends_pass(current)) inclined = false;
  twin = inclined ? sequence.next() : telement{};
  twire_words::read_next();
  match_compensation();
}

telement twire_run::next_twin() {
  if (!inclined || ends_pass(next) || sequence.at_end()) return {};
  std::int64_t place = sequence.place();
  telement record = sequence.next();
  sequence.go_to(place);
  return record;
}

void twire_run::match_compensation() {
  if (rules.hand_over == thand_over::none || !is_wire_move(current) || element_compensation(current) != cp_sem) return;
  bool is_first = last_move.kind() == trnulo;
  bool leads_in = current.kind() == sgret && is_first && is_wire_move(next) && element_compensation(next) != cp_sem;
  if (leads_in || rules.hand_over == thand_over::any_move) return hand_over_compensation(is_wire_move);
  bool is_inside = rules.hand_over == thand_over::lead_in
                       ? is_wire_move(next) && !is_lead(current)
                       : !is_first && (is_wire_move(next) || is_point(next, po_user));
  if (!is_inside || comp_side == cp_sem) return;
  set_element_compensation(current, comp_side);
  set_element_comp_register(current, held_register);
}

void twire_run::post_handle_record() {
  if (rules.splits_mixed_pairs && is_mixed_pair()) split_move(chords());
  else dispatch_current();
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
  bool has_own = rules.pass_tolerance && pass.operation == ue_2perfis && pass.chord_tolerance >= geo_tolerance;
  chord_tolerance = has_own ? pass.chord_tolerance : job.chord_tolerance;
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
  if (wire_in) post_wire_cut(false);
  post_stop(po_para);
}

void twire_run::dispatch_command(const twire_command& command) {
  switch (command.code) {
    case ef_ret:
      returns_to_start = true;
      return;
    case ef_scfs:
    case ef_scfu:
    case ef_ccf:
      cuts_each_start_ = command.code == ef_ccf;
      links_cut = command.code == ef_scfu;
      return;
    case ef_prot:
      pending_turn = command.value;
      return post_command(command);
    case ef_mz:
      if (rules.z_moves == tz_moves::refused) refuse(fault::no_tool_change_command);
      if (rules.z_moves == tz_moves::passed_over) return;
      z_before = command.value;
      z_after = command.second;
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
  if (rules.drops_short_lines && !(element_length(record) > shortest_line)) return;
  if (has_large_arc()) return split_move(chords() + rules.more_chords);
  begin_move();
  post_before_line(record);
  if (is_exit(record)) {
    post_wire_cut(true);
    rethread_ = next.kind() != trnulo;
  }
  post_line(record);
  end_move(record);
}

void twire_run::dispatch_arc(const telement& record) {
  if (drops_arc(record)) return;
  if (has_large_arc()) return split_move(chords() + rules.more_chords);
  begin_move();
  post_arc(record);
  end_move(record);
}

void twire_run::end_move(const telement& record) {
  post_dwell(element_dwell(record));
  post_behind_move(record);
  last_move = record;
}

bool twire_run::drops_arc(const telement& arc) const { return !arc_is_open(arc.arc(), shortest_arc); }

bool twire_run::is_exit(const telement& move) const {
  return is_rapid(move) && element_compensation(move) == cp_sem && breaks_path(next);
}

bool twire_run::has_large_arc() const {
  return current.kind() == accir && std::fabs(current.arc().radius) >= rules.largest_radius;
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
    current = chord_of(lower, i, count);
    twin = chord_of(upper, i, count);
    next = i < count ? chord_of(lower, i + 1, count) : behind;
    dispatch_current();
  }
  current = lower, twin = upper, next = behind;
}

void twire_run::split_arc() {
  const telement lower = current, upper = twin, behind = std::exchange(next, current);
  for (int i = 1, count = chords(); i <= count; ++i) {
    current = chord_of(lower, i, count);
    twin = chord_of(upper, i, count);
    dispatch_current();
  }
  current = lower, twin = upper, next = behind;
  set_element_dwell(current, 0);  // the lines had it
}

void twire_run::begin_move() {
  if (contour_pending) begin_contour();
  else if (rethread_) post_wire_thread(has_second_path() && !stands_at(upper_position));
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
  double angle = inclined && !with_uv() ? pass.taper_angle : 0;
  if (angle != 0) post_set_taper(ends_cut(next) ? 0 : angle);
}

void twire_run::post_upper_start_block() {
  if (!upper_start_offset) return;
  post_block([&] {
    post_set_motion(rapido);
    post_point_words(contour_start, contour_start);
  });
}

tguides twire_run::move_ends() const {
  return {element_end_point(current), element_end_point(inclined ? twin : current)};
}

tguides twire_run::move_centres() const { return {current.arc().centre, (inclined ? twin : current).arc().centre}; }

void twire_run::post_move_words() { post_point_words(move_ends(), move_centres()); }

void twire_run::post_halt_block(toperator_message text) {
  post_block([&] {
    post_write_m(0);
    post_comment_line(message(text));
  });
}

void twire_run::post_machining(bool on) {
  if (std::exchange(machining, on) != on) post_machining_blocks(on);
}

void twire_run::begin_contour() {
  tpoint start = element_start_point(current);
  contour_start = {start, has_second_path() ? element_start_point(twin) : start};
  upper_start_offset = are_apart(contour_start.lower, contour_start.upper);
  begin_program(start);
  post_before_contour();
  if (has_position() || rules.start_place != tstart_place::untold) post_move_to_start(start, true);
  post_at_contour();
  post_pending_z_move(z_after);
  post_contour_head();
  report.report_operation_start(heights, report_block());
  contour_pending = false;
}

void twire_run::begin_program(const tpoint& start) {
  if (!has_position() && rules.start_place == tstart_place::first_contour) position = start;
  if (program_started) return;
  post_program_start();
  upper_position = has_position() ? position : start;
  if (!std::exchange(has_origin_, true)) program_origin = upper_position;
  program_started = true;
}

void twire_run::post_move_to_start(const tpoint& point, bool forced) {
  begin_program(rules.start_place == tstart_place::first_contour ? tpoint{} : point);
  bool goes = forced || (returns_to_start && has_position());
  if (!goes || stands_at(point)) return post_pending_z_move(z_before);
  post_before_positioning();
  post_wire_for_link();
  post_pending_z_move(z_before);
  post_positioning(point);
}

void twire_run::post_wire_for_link() {
  if (wire_in) return post_wire_cut(false);
  if (!links_cut) return;
  rethread_ = true;
  post_wire_thread(upper_start_offset);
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
  if (defines_offsets || !offsets.has_value(number)) offsets.set(number, value);
  if (offsets.differs(number, value)) refuse_offset(fault::offset_clash, number);
  offsets.add_user(number, report.operation_count());
}

void twire_run::check_offset(int number) {
  if (number > rules.offsets.highest) refuse_offset(fault::offset_too_high, number);
}

void twire_run::refuse_offset(int error, int number) {
  std::string digits = int_to_str(number);
  job.operation += ' ';
  if (rules.offsets.letter != 0) job.operation += rules.offsets.letter;
  job.operation.append(std::max(rules.offsets.width - std::ssize(digits), std::ptrdiff_t{0}), rules.offsets.fill);
  job.operation.append(digits);
  refuse(error);
}

bool twire_run::takes_new_value(const telement& move) {
  int number = element_comp_register(move);
  if (number < 1 || number > toffset_registers::highest) return false;
  if (!offsets.differs(number, element_comp_value(move))) return false;
  offsets.set(number, element_comp_value(move));
  return true;
}

void twire_run::refuse_small_arc(const tpoint& place) {
  job.operation.append(" X").append(padded_number(place.x)).append(",Y").append(padded_number(place.y));
  refuse(fault::arc_too_small);
}

int twire_run::move_technology(const telement& move) {
  if (!is_lead(move)) entry_technology = 0;
  return entry_technology != 0 ? entry_technology : element_technology(move);
}

void twire_run::post_operation_end() {
  if (!leans()) return;
  post_wire_cut(true);
  post_upright_block();
}

void twire_run::dispatch_operation_end(const twire_end& operation) {
  inclined = false;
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
  report.report_totals(extents_, line_count, program_size(), rules.report.with_angles);
  if (rules.report.with_offsets) report_offsets();
  report.report_notes();
}

void twire_run::report_offsets() {
  if (!defines_offsets) report.report_offset_values(offsets, rules.offsets.report_letter);
  report.report_offset_users(offsets, rules.offsets.report_letter);
}

}  // namespace kv
