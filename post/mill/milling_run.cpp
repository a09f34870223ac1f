#include "post/mill/milling_run.hpp"

#include "common/geometry/elements.hpp"
#include "common/sequences/sequence_files.hpp"
#include "common/text/format.hpp"
#include "post/mill/chords.hpp"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

namespace kv {
namespace {

constexpr double shortest_move = 0.003, same_height = 0.0005, same_place = 0.0005;
constexpr int time_width = 24;

tpoint plane_point(const tposition& position) { return {position.x, position.y}; }

tipo_movimento motion_of(const tarc& arc) { return arc.radius > 0 ? anti_horario : horario; }

bool is_below_half_circle(double sweep) { return std::fabs(sweep) < pi - 1e-5; }

// Each "@" becomes the next of the values.
std::string filled(std::string_view form, std::initializer_list<std::string_view> values) {
  std::string text;
  for (std::string_view value : values) {
    std::size_t place = form.find('@');
    if (place == std::string_view::npos) break;
    text.append(form.substr(0, place)).append(value);
    form.remove_prefix(place + 1);
  }
  return text.append(form);
}

}  // namespace

bool is_near_half_circle(double sweep) { return std::fabs(std::fabs(sweep) - pi) < deg_to_rad(5); }

tmilling_run::tmilling_run(tpost_job& of, const tmilling_table& machine)
    : tmilling_words(of, machine.words, machine.axes),
      dialect(machine),
      report(find_path(rel_file_name(of.document, of.sequence_number)), of.texts),
      first_move_in_z(option(machine.options.first_move_in_z)),
      magazine(option(machine.options.magazine)) {
  number_blocks = option(machine.options.line_numbers);
  if (machine.options.xy_plane != 0 && !option(machine.options.xy_plane)) axes = axis_set(eixos_XZY);
  if (machine.mirrors_rotary && axes.negated[0] && rotary.wrap_x) rotary.inverse = !rotary.inverse;
}

void tmilling_run::read_next() {
  tsequence_run::read_next();
  if (rotary.rotary_mode())
    rotary.rotary_check_record(current, next, depth_record.side, tool_record.operation == uf_pock);
  else if (hands_over) hand_over_compensation(is_milling_move);
}

void tmilling_run::post_dispatch_record(const telement& record) {
  if (dialect.tells_stock) extend_work_box(work_, record);
  switch (record.kind()) {
    case sgret:
    case sg3d:
    case seg3:
      return dispatch_line(record);
    case accir:
    case ac3d:
      return dispatch_arc(record);
    case espi:
      return dispatch_helix(record);
    case trram:
      return dispatch_ramp(record);
    case trr3d:
      return dispatch_space_line(tspace_line::from(record));
    case trcir:
      return dispatch_hole(thole::from(record));
    case trstr:
      return post_text_record(ttext_record::from(record), report);
    case trifr:
      info_record = tmilling_planes::from(record);
      return;
    case tralt:
      depth_record = tmilling_levels::from(record);
      return;
    case trfre:
      return dispatch_tool(tmilling_tool::from(record));
    case trcfx:
      cycle_record = tcycle_step::from(record);
      cycle_was_active_ = std::exchange(cycle_active_, true);
      report.report_keep_cycle(cycle_record);
      return;
    case trcom:
      return dispatch_command(tmilling_command::from(record));
    case trnulo:
      return dispatch_operation_end(toperation_end::from(record));
    default:
      return;
  }
}

void tmilling_run::dispatch_tool(const tmilling_tool& tool) {
  constexpr int highest = 99;
  tool_record = tool;
  if (tool.number < 1 || tool.number > highest || tool.comp_register > highest) refuse(fault::tool_clash);
  if (operation_start_) report.report_tool_description(tool);
  if (!report.report_register_tool(tool)) refuse(fault::tool_clash);
  time.time_set_repeat(tool, depth_record);
}

void tmilling_run::dispatch_command(const tmilling_command& command) {
  if (command.code == ff_prot) index_angle_ = command.value;
  if (command.code != ff_para) return;
  // Before the first operation nothing tells where the tool could go.
  if (!program_started_) stops_at_start_ = true;
  else post_program_stop();
  spindle_speed = 0;
}

void tmilling_run::dispatch_line(const telement& record) {
  begin_move(record.segment().start, record);
  if (element_length(record) > shortest_move) post_line(record);
}

// Begins the block of a move and writes it up to its feed; `write_words` follows X and Y.
template <class Words>
void tmilling_run::post_begin_move(tipo_movimento motion, tipo_compen side, const tpoint& end, Words write_words) {
  post_side_block(side);
  post_begin_block();
  post_motion_words(motion, side);
  post_write_xy(end);
  write_words();
  if (std::exchange(register_due_, false)) write_radius_register();
}

void tmilling_run::post_line(const telement& record) {
  tsegment segment = record.segment();
  post_begin_move(is_rapid(record) ? rapido : lento, element_compensation(record), segment.end, [&] {
    if (record.kind() == seg3) post_write_axis('Z', tsloping_segment::from(record).end_z);
  });
  post_set_feed_rotary(element_feed(record), segment.angle);
  post_cut_end();
  post_end_block();
}

void tmilling_run::dispatch_arc(const telement& record) {
  tarc arc = record.arc();
  begin_move(arc_end_points(arc).start, record);
  if (!arc_is_open(arc, shortest_move)) return;
  if (rotary.rotary_mode()) arc_to_chords(record);
  else post_arc(record);
}

void tmilling_run::post_arc(const telement& record) {
  tarc arc = record.arc();
  double sweep = arc_sweep(arc), radius = std::fabs(arc.radius);
  post_begin_move(motion_of(arc), element_compensation(record), arc_end_points(arc).end, [&] {
    if (has_radius_word(sweep, radius)) post_arc_radius(is_below_half_circle(sweep) ? radius : -radius);
    else post_arc_centre(arc);
  });
  post_set_feed(element_feed(record));
  post_cut_end();
  post_end_block();
}

bool tmilling_run::has_radius_word(double sweep, double radius) const {
  if (radius < dialect.arcs.smallest_radius) return false;
  tarc_radius rule = option(dialect.options.arc_centres) ? tarc_radius::never : dialect.arcs.radius;
  if (rule == tarc_radius::unless_near_half) return !is_near_half_circle(sweep);
  if (rule == tarc_radius::below_half) return is_below_half_circle(sweep);
  if (rule == tarc_radius::well_below_half) return is_below_half_circle(sweep) && !is_near_half_circle(sweep);
  return rule == tarc_radius::always;
}

void tmilling_run::post_arc_centre(const tarc& arc) {
  tpoint centre = as_written(dialect.arcs.absolute_centres ? arc.centre : arc.centre - arc_end_points(arc).start);
  post_centre_word('I', centre.x);
  post_centre_word('J', centre.y);
}

void tmilling_run::post_centre_word(char axis, double value) {
  if (dialect.arcs.zero_centres) forced([&] { post_write_axis(axis, value); });
  else post_write_axis(axis, value);
}

void tmilling_run::arc_to_chords(const telement& record) {
  tarc arc = record.arc();
  auto [count, step] = arc_chord_steps(arc, job.chord_tolerance);
  check_blocks(count);
  auto angle_at = [&, turn = step](int i) { return arc.start_angle + i * turn; };
  along_chords(record, count, angle_at, [&](int) { dispatch_line(current); });
}

void tmilling_run::along_chords(const telement& record, int count, const std::function<double(int)>& angle_at,
                                const std::function<void(int)>& write_chord) {
  telement arc_record = record, behind = next;
  auto chord = [&](int i) { return chord_of(arc_record, angle_at(i - 1), angle_at(i)); };
  for (int i = 1; i <= count; ++i) {
    current = chord(i);
    next = i < count ? chord(i + 1) : behind;
    write_chord(i);
  }
}

void tmilling_run::check_blocks(double count) const {
  constexpr double most_blocks = 1e6;
  if (count * passes.count() > most_blocks) refuse(fault::value_out_of_range);
}

void tmilling_run::dispatch_helix(const telement& record) {
  if (dialect.arcs.helix_fault != 0) refuse(dialect.arcs.helix_fault);
  if (element_length(record) <= shortest_move) return;
  check_blocks(thelix::from(record).turns);
  if (rotary.rotary_mode()) helix_to_chords(record);
  else post_helix(record);
}

void tmilling_run::post_helix(const telement& record) {
  thelix helix = thelix::from(record);
  tipo_compen side = element_compensation(record);
  if (side != cp_sem && !dialect.compensation.starts_on_helix) side = comp_side;
  auto arc_to = [&](const tpoint& point, double z, bool /*whole*/) {
    post_begin_move(motion_of(helix.arc), side, point, [&] { post_helix_words(helix, z); });
    post_set_feed(element_feed(record));
    post_end_block();
  };
  if (dialect.arcs.helix_in_one_block)
    arc_to(arc_end_points(helix.arc).end, helix.start_z + helix_advance(record), false);
  else along_turns(record, arc_to);
}

void tmilling_run::along_turns(const telement& record, const std::function<void(const tpoint&, double, bool)>& write) {
  thelix helix = thelix::from(record);
  auto [start, end] = arc_end_points(helix.arc);
  for (int turn = 1; turn <= helix.turns; ++turn) write(start, helix.start_z + double{helix.pitch} * turn, true);
  if (!stands_at(end)) write(end, helix.start_z + helix_advance(record), false);
}

void tmilling_run::post_helix_words(const thelix& helix, double end_z) {
  post_write_axis('Z', end_z);
  post_arc_centre(helix.arc);
}

void tmilling_run::helix_to_chords(const telement& record) {
  thelix helix = thelix::from(record);
  const tarc& arc = helix.arc;
  double side = arc.radius > 0 ? 1 : -1;
  int in_turn = arc_chord_steps({.end_angle = 2 * pi, .radius = std::fabs(arc.radius)}, job.chord_tolerance).count;
  check_blocks(1.0 * in_turn * helix.turns);
  int in_turns = in_turn * helix.turns;
  tchord_steps rest = arc_chord_steps(arc, job.chord_tolerance);
  if (!arc_is_open(arc, same_place)) rest.count = 0;

  // Whole turns come back to the start of the arc.
  auto angle_at = [&](int i) {
    return arc.start_angle + (i <= in_turns ? side * 2 * pi * i / in_turn : (i - in_turns) * rest.step);
  };
  auto height_at = [&, pitch = double{helix.pitch}](int i) {
    if (i <= in_turns) return helix.start_z + pitch * i / in_turn;
    return helix.start_z + pitch * helix.turns + pitch * (i - in_turns) * std::fabs(rest.step) / (2 * pi);
  };
  double feed_rate = element_feed(record);
  along_chords(record, in_turns + rest.count, angle_at,
               [&](int i) { post_slope(current.segment().end, height_at(i), feed_rate, angle_at(i) + side * pi / 2); });
}

void tmilling_run::post_slope(const tpoint& to, double z, double speed, double direction) {
  post_block([&] {
    post_slope_start(to);
    post_write_axis('Z', z);
    post_set_feed_rotary(speed, direction);
  });
}

void tmilling_run::dispatch_ramp(const telement& record) {
  tramp ramp = tramp::from(record);
  begin_move(plane_point(ramp.start), record);
  param_move(ramp.start, ramp.end, element_feed(record));
}

void tmilling_run::dispatch_space_line(const tspace_line& line) {
  bool upwards = dialect.exit_feed_upwards && stands_at(plane_point(line.end)) && line.end.z > line.start.z;
  param_move(line.start, line.end, upwards ? tool_record.exit_feed : tool_record.plunge_feed);
}

void tmilling_run::dispatch_hole(const thole& hole) {
  bool first = operation_start_;
  if (first) {
    depth_record = {};
    first_move(hole.centre, false);
  }
  if (!first && !cycle_was_active_ && dialect.cycles_modal) return post_next_hole(hole);
  if (!first) post_next_cycle(hole);
  post_drill_point(hole);
  if (!dialect.cycles_repeated) cycle_was_active_ = false;
  report.report_tool_range(tool_record.number, hole.top, hole.bottom);
}

void tmilling_run::post_next_hole(const thole& hole) {
  post_block([&] { post_write_xy(hole.centre); });
}

void tmilling_run::begin_move(const tpoint& start, const telement& record) {
  bool ramp = record.kind() == trram;
  if (operation_start_) first_move(start, ramp);
  else if (is_rapid(record) && motion_mode != rapido) post_retract_clearance();
  else if (!is_rapid(record) && motion_mode == rapido) plunge(ramp);
}

void tmilling_run::first_move(const tpoint& point, bool ramp) {
  if (!std::exchange(program_started_, true)) begin_program();
  if (tool_change_due_ && !passes.plan(depth_record, tool_record, dialect.passes_from_top, dialect.plunge.depth_margin))
    refuse(fault::value_out_of_range);
  passes.begin_next();
  if (std::exchange(modal_block_due, false)) post_modal_block();
  change_tool();
  if (!operation_title.empty()) post_title(std::exchange(operation_title, {}));
  start_point = point;
  if (tool_change_due_) {
    begin_operation();
    report.report_operation_start(depth_record, reported_block(), tool_record.number);
  } else if (dialect.passes_reported) {
    report.report_pass_start(depth_record, reported_block());
  }
  if (cycle_active_) begin_cycle();
  else begin_path(ramp);
  operation_start_ = tool_change_due_ = false;
  restart_record_ = sequence.place() - 2;  // the one behind it has been read, too
}

void tmilling_run::post_title(std::string_view title) {
  if (dialect.titles_numbered) post_begin_block();
  post_comment_line(title);
  post_end_block();
}

void tmilling_run::begin_program() {
  post_program_start();
  if (stops_at_start_) post_halt();
}

void tmilling_run::change_tool() {
  if (!needs_tool_change()) return post_same_tool();
  if (first_tool_ == 0) first_tool_ = tool_record.number;
  post_load_tool();
  tool_number = tool_record.number;
  length_offset = radius_offset = 0;
}

void tmilling_run::post_same_tool() {
  if (tool_record.spindle_speed() != spindle_speed) post_new_speed();
}

void tmilling_run::post_new_speed() {
  post_block([&] { post_write_speed(); });
}

void tmilling_run::begin_operation() {
  if (index_angle_) post_index_table(*std::exchange(index_angle_, std::nullopt));
  post_operation_start();
}

void tmilling_run::post_operation_start() {
  if (dialect.coolant_alone) {
    if (!first_move_in_z) {
      post_side_block(cp_sem);
      post_block([&] { post_rapid_to(start_point, in_loop()); });
    }
    return post_coolant_block(tool_record.coolant);
  }
  post_side_block(cp_sem);
  post_block([&] {
    if (!first_move_in_z) post_rapid_to(start_point, in_loop());
    post_coolant(tool_record.coolant);
  });
}

void tmilling_run::begin_cycle() {
  post_approach_clearance(tool_record.number);
  post_cycle_approach();
  if (dialect.retracts_before_cycle) post_retract_clearance();
  post_cycle_start();
}

void tmilling_run::post_cycle_approach() {
  if (rotary.rotary_mode())
    post_block([&] {
      post_set_motion(rapido);
      post_beside_word(rotary.wrap_x ? 'X' : 'Y', 0);
    });
  post_hole_position(start_point);
}

void tmilling_run::post_hole_position(const tpoint& centre) {
  post_block([&] {
    post_set_motion(rapido);
    forced([&] { post_write_xy(centre); });
  });
}

void tmilling_run::post_cycle_end() { post_g_block(80); }

void tmilling_run::begin_path(bool ramp) {
  post_path_start();
  if (in_loop())
    post_blocks(dialect.loop.start, {loop_length(passes.start() + height_offset), loop_length(passes.step()),
                                     loop_length(passes.bottom() + height_offset + dialect.loop.bottom_margin)});
  bool moves = tool_change_due_ || !stands_at(start_point);
  if (moves) {
    if (tool_change_due_) post_approach_clearance(tool_record.number);
    if (!dialect.compensation.off_behind_label) post_side_block(cp_sem);
    post_before_pass();
    if (in_loop()) loop_xy_ = post_loop_target();
    post_pass_start(has_numbered_targets());
  }
  if (in_loop()) {
    loop_z_ = post_loop_target();
    post_loop_head();
  }
  if (moves || !dialect.plunge.steps_down) return plunge(ramp);
  post_plunge_feed(false);
  time_plunge();
}

void tmilling_run::post_pass_start(bool numbered) {
  post_side_block(cp_sem);
  post_block([&] { post_rapid_to(start_point, in_loop()); }, numbered);
}

int tmilling_run::post_loop_target() {
  if (has_numbered_targets()) return block_label(block_number);
  post_blocks(dialect.loop.label, {int_to_str(++label_count_)});
  return label_count_;
}

void tmilling_run::post_loop_head() {
  post_blocks(dialect.loop.approach, {loop_length(info_record.distance)}, has_numbered_targets());
  post_blocks(dialect.loop.next_level);
}

void tmilling_run::plunge(bool ramp) {
  post_plunge(ramp);
  time_plunge();
}

void tmilling_run::time_plunge() {
  double level = dialect.plunge.timed_at_middle ? (depth_record.top + depth_record.bottom) / 2 : plunge_level(false);
  double above = level + info_record.distance;
  add_move_z(rapid_feed, info_record.plane_1, above, in_loop());
  add_move_z(tool_record.plunge_feed, above, level, in_loop());
}

double tmilling_run::plunge_level(bool ramp) const {
  return tool_record.own_heights ? element_start_z(current) : passes.level() + (ramp ? passes.step() : 0);
}

double tmilling_run::approach_level(bool ramp) const {
  bool new_level_clear = dialect.plunge.to_new_level && passes.step() <= info_record.distance + same_height;
  return plunge_level(ramp || !new_level_clear) + info_record.distance;
}

void tmilling_run::post_plunge(bool ramp) {
  post_plunge_approach(ramp);
  post_plunge_feed(ramp);
}

void tmilling_run::post_plunge_approach(bool ramp) {
  post_block([&] {
    post_plunge_words(tool_record.number);
    post_approach_height(ramp);
  });
}

void tmilling_run::post_approach_height(bool ramp) {
  if (in_loop()) post_loop_z(dialect.loop.at_approach, 0);
  else post_write_axis('Z', approach_level(ramp));
}

void tmilling_run::post_plunge_feed(bool ramp) {
  const tloop_height& height =
      dialect.loop.ramp_start.word.empty() ? dialect.loop.above_level : dialect.loop.ramp_start;
  double above_level = ramp ? passes.step() : 0;
  prepare_height(height, above_level);
  post_block([&] {
    post_set_motion(lento);
    if (tool_record.own_heights) post_write_axis('Z', plunge_level(ramp));
    else write_height(height, above_level);
    post_set_feed(tool_record.plunge_feed);
  });
}

void tmilling_run::param_move(const tposition& from, const tposition& to, double speed) {
  time_param_move(from, to, speed);
  post_param_move(to, speed);
}

void tmilling_run::time_param_move(const tposition& from, const tposition& to, double speed) {
  if (!dialect.plunge.slopes_timed_from_level) return time.time_add_move(speed, from, to, in_loop());
  auto [x, y] = position();
  double above = passes.step() - passes.top() + to.z;
  time.time_add_move(speed, {static_cast<float>(x), static_cast<float>(y)}, {to.x, to.y, static_cast<float>(above)},
                     in_loop());
}

void tmilling_run::post_param_move(const tposition& to, double speed) {
  // Heights are those of the first pass.
  double above_level = passes.step() - passes.top() + to.z;
  prepare_height(dialect.loop.above_level, above_level);
  if (dialect.compensation.off_before_slope) post_side_block(cp_sem);
  post_block([&] {
    post_slope_start(plane_point(to));
    if (tool_record.own_heights) post_write_axis('Z', to.z);
    else write_height(dialect.loop.above_level, above_level);
    post_set_feed(speed);
  });
}

void tmilling_run::post_slope_start(const tpoint& to) {
  post_set_motion(lento);
  post_write_xy(to);
}

void tmilling_run::prepare_height(const tloop_height& height, double above_level) {
  if (in_loop() && std::fabs(above_level) > same_height) post_blocks(height.before, {loop_length(above_level)});
}

void tmilling_run::write_height(const tloop_height& height, double above_level) {
  if (!in_loop()) post_write_axis('Z', passes.level() + above_level);
  else if (std::fabs(above_level) > same_height) post_loop_z(height.word, above_level);
  else post_loop_z(dialect.loop.at_level, 0);
}

void tmilling_run::post_loop_z(std::string_view form, double value) {
  post_write({&axes.letters[2], 1});
  if (axes.negated[2]) post_write("-");
  post_write(filled(form, {loop_length(value)}));
}

void tmilling_run::post_blocks(std::string_view form, std::initializer_list<std::string_view> values, bool numbered) {
  std::string text = filled(form, values);
  for (std::string_view rest = text; !rest.empty();) {
    std::string_view block = rest.substr(0, rest.find('\n'));
    post_block([&] { post_write(block); }, numbered);
    rest.remove_prefix(std::min(block.size() + 1, rest.size()));
  }
}

void tmilling_run::dispatch_operation_end(toperation_end operation) {
  // Nothing was machined.
  if (operation_start_) {
    cycle_active_ = false;
    return;
  }
  bool again = false;
  if (cycle_active_) {
    post_cycle_end();
    cycle_active_ = false;
    post_approach_clearance(0);
  } else {
    again = end_path();
  }
  operation_start_ = true;
  tool_change_due_ = !again;
  feed = 0;
  if (again) return repeat_from(restart_record_);

  tpoint last_point = position();
  post_operation_end();
  report.report_operation_end();
  report.report_point(treport_end::start, start_point);
  report.report_point(treport_end::end, last_point);
  operation.time += time.minutes();
  time.time_reset();
  extents.add(operation);
  report.report_times(operation, tool_record.number);
  depth_record = {};
}

bool tmilling_run::end_path() {
  bool moved = !stands_at(start_point);
  if (in_loop()) end_loop(moved);
  bool again = !in_loop() && passes.more();
  if (!again) post_approach_clearance(0);
  else if (moved) post_pass_lift();
  return again;
}

void tmilling_run::end_loop(bool moved) {
  if (moved) post_pass_lift();
  // The loop goes back to a block that was written when compensation was off.
  if (moved && comp_side != cp_sem) {
    post_side_block(cp_sem);
    post_pass_start(false);
  }
  post_loop_end(moved ? loop_xy_ : loop_z_);
}

void tmilling_run::post_loop_end(int target) { post_blocks(dialect.loop.again, {int_to_str(target)}); }

void tmilling_run::post_sequence_end() {
  post_program_end();
  report.report_totals(info_record.tool_change.z, extents, reported_block(), reported_characters());
  report.report_tool_table(dialect.tool_order, dialect.tool_factor);
  report.report_notes();
}

void tmilling_run::post_program_stop() {
  post_tool_change_retract(true);
  post_rapid_xy_position();
  post_halt();
}

void tmilling_run::post_halt() { post_m_block(0); }

void tmilling_run::post_tool_change_retract(bool at_end) {
  if (coolant_on) post_coolant_block(false);
  post_block([&] {
    if (at_end || !magazine) post_rapid_z(info_record.tool_change.z);
    post_spindle_stop();
  });
  time_tool_change_retract();
}

void tmilling_run::time_tool_change_retract() {
  add_move_z(rapid_feed, info_record.plane_1, info_record.tool_change.z);
}

void tmilling_run::post_rapid_xy_position() {
  post_side_block(cp_sem);
  post_block([&] { post_change_position_words(); });
}

void tmilling_run::post_change_position_words() { post_rapid_to(plane_point(info_record.tool_change), false); }

void tmilling_run::post_rapid_to(const tpoint& point, bool repeated) {
  time_rapid_to(point, repeated);
  post_rapid_words(point);
}

void tmilling_run::time_rapid_to(const tpoint& point, bool repeated) {
  auto place = [](const tpoint& p) { return tposition{static_cast<float>(p.x), static_cast<float>(p.y)}; };
  if (has_position()) time.time_add_move(rapid_feed, place(position()), place(point), repeated);
}

void tmilling_run::post_rapid_words(const tpoint& point) {
  post_motion_words(rapido, cp_sem);
  forced([&] { post_write_xy(point, true); });
}

void tmilling_run::post_side_block(tipo_compen side) {
  bool alone = side == cp_sem ? dialect.compensation.off_alone : dialect.compensation.on_alone;
  if (alone && side != comp_side) post_block([&] { post_set_compensation(side); });
}

void tmilling_run::post_motion_words(tipo_movimento motion, tipo_compen side) {
  if (dialect.compensation.before_motion) post_set_compensation(side);
  post_set_motion(motion);
  post_set_compensation(side);
}

void tmilling_run::post_set_compensation(tipo_compen side) {
  if (side == comp_side) return;
  tmilling_words::post_set_compensation(side);
  if (side != cp_esq && side != cp_dir) return;
  if (dialect.compensation.register_place == tregister_place::with_side) write_radius_register();
  register_due_ = dialect.compensation.register_place == tregister_place::behind_coordinates;
}

void tmilling_run::write_radius_register() {
  radius_offset = radius_register();
  post_write_code('D', radius_offset + dialect.compensation.register_shift);
}

void tmilling_run::post_set_feed(double value) {
  if (!dialect.feed_as_number) return tmilling_words::post_set_feed(value);
  int whole = whole_number(value);
  if (std::exchange(feed, whole) != whole && motion_mode != rapido) post_write_number('F', whole);
}

void tmilling_run::post_write_rotary(char axis, double coordinate, bool first) {
  bool marked = dialect.marks_increments && rotary.incremental && !first;
  if (marked) post_write_g(91);
  post_write_axis(axis, coordinate);
  if (marked) post_write_g(90);
}

void tmilling_run::post_approach_clearance(int tool) {
  if (dialect.compensation.off_before_lift) post_side_block(cp_sem);
  post_block([&] { post_approach_words(tool); });
  add_move_z(rapid_feed, info_record.tool_change.z, info_record.plane_1);
}

void tmilling_run::post_approach_words(int tool) {
  post_offset_words(tool);
  forced([&] { post_rapid_z(info_record.plane_1); });
}

void tmilling_run::post_offset_words(int tool) {
  if (tool != 0 && tool != length_offset) post_tool_length(tool);
  bool names_register = tool != 0 && dialect.compensation.register_place == tregister_place::at_approach;
  if (names_register && radius_register() != 0 && radius_register() != radius_offset) write_radius_register();
}

void tmilling_run::post_plunge_words(int tool) {
  if (tool != length_offset) post_tool_length(tool);
  forced([&] { post_set_motion(rapido); });
}

void tmilling_run::post_retract_clearance() {
  if (dialect.compensation.off_before_lift) post_side_block(cp_sem);
  post_retract_block();
  add_move_z(rapid_feed, (depth_record.top + depth_record.bottom) / 2, info_record.plane_2, in_loop());
}

void tmilling_run::post_retract_block() {
  post_block([&] { post_retract_words(); });
}

void tmilling_run::post_retract_words() {
  forced([&] { post_rapid_z(info_record.plane_2); });
}

void tmilling_run::post_rapid_z(double height) {
  post_set_motion(rapido);
  post_write_axis('Z', height);
}

void tmilling_run::add_move_z(double speed, double from, double to, bool repeated) {
  time.time_add_move(speed, {.z = static_cast<float>(from)}, {.z = static_cast<float>(to)}, repeated);
}

void tmilling_run::post_tool_length(int tool) {
  if (dialect.length_offset_code == 0) return;
  post_write_g(dialect.length_offset_code);
  post_write_code('H', tool);
  length_offset = tool;
}

void tmilling_run::post_index_table(double angle) {
  post_block([&] {
    post_set_motion(rapido);
    post_write_number(rotary.rotary_letter, rad_to_deg(angle));
  });
}

void tmilling_run::post_speed_block() {
  post_block([&] {
    post_write_speed();
    post_comment_line(tool_size_text());
  });
}

void tmilling_run::post_named_tool(bool with_m6) {
  post_tool_word(tool_record.number);
  if (with_m6) post_write_m(6);
  post_comment_line(tool_record.name);
}

void tmilling_run::post_plain_line(std::string_view text, std::string_view comment) {
  post_write(text);
  post_comment_line(comment);
  post_end_block();
}

void tmilling_run::post_tool_name() {
  if (std::string_view name = tool_record.name; !name.empty()) post_comment(name);
}

void tmilling_run::post_write_speed() {
  post_speed_word();
  post_spindle_on();
}

void tmilling_run::post_speed_word() {
  spindle_speed = tool_record.spindle_speed();
  post_write_int('S', std::abs(spindle_speed));
}

void tmilling_run::post_spindle_on() {
  post_write_m(tool_record.spindle_speed() > 0 ? 3 : 4);
  spindle_running = true;
}

void tmilling_run::post_spindle_stop() {
  post_write_m(5);
  spindle_running = false;
}

void tmilling_run::post_coolant(bool on) {
  post_write_m(on ? 8 : 9);
  coolant_on = on;
}

void tmilling_run::post_coolant_block(bool on) {
  post_block([&] { post_coolant(on); });
}

double tmilling_run::tool_size() const {
  return tool_record.operation == uf_ciclo ? tool_record.diameter : tool_record.comp_value;
}

std::string tmilling_run::tool_size_text() const { return real_to_str(tool_size(), 3); }

void tmilling_run::post_time_line() {
  post_begin_block();
  time_place_ = char_count() + static_cast<std::int64_t>(words.comment_open.size());
  post_plain_line("", spaces(time_width));
}

void tmilling_run::post_fill_time() {
  std::string text = time_text();
  int room = time_width - static_cast<int>(text.size());
  if (time_place_ != 0 && room >= 0) post_overwrite(time_place_ + room / 2, text);
}

std::string tmilling_run::time_text() const { return "** " + real_to_str(extents.time, 3) + " min **"; }

std::string tmilling_run::program_time() const {
  return file_date_time_text(find_path(cnc_file_name(job.document, job.sequence_number)), job.texts);
}

bool tmilling_run::pecks(const thole& hole) const {
  double peck = cycle_record.largest_peck;
  return peck > 0 && std::fabs(double{hole.top} - hole.bottom) > peck + same_height;
}

double tmilling_run::first_peck(const thole& hole) const {
  return cycle_record.largest_peck > 0 ? cycle_record.largest_peck : std::fabs(double{hole.top} - hole.bottom);
}

double tmilling_run::peck_decrement(const thole& hole) const {
  double depth = std::fabs(double{hole.top} - hole.bottom);
  double largest = cycle_record.largest_peck, smallest = cycle_record.smallest_peck;
  double count = std::round(std::max(0.0, depth - largest - smallest) / ((smallest + largest) / 2)) + 1;
  return std::fabs(largest - smallest) / count;
}

double tmilling_run::thread_pitch(const thole& hole) const {
  if (!(hole.pitch > 0)) refuse(fault::value_out_of_range);
  return hole.pitch;
}

double tmilling_run::tapping_feed(const thole& hole) const {
  return std::abs(tool_record.spindle_speed()) * thread_pitch(hole);
}

void tmilling_run::post_drill_point(const thole& hole) {
  post_block([&] { post_cycle_words(hole); });
}

void tmilling_run::post_cycle_words(const thole& hole) {
  if (cycle_record.cycle == cfx_furar) post_drill(hole);
  else if (cycle_record.cycle == cfx_mandrilar) post_bore(hole);
  else if (cycle_record.cycle == cfx_roscar) post_tap(hole);
}

void tmilling_run::post_hole_words(const thole& hole) {
  post_hole_xy(hole);
  post_hole_heights(hole);
}

void tmilling_run::post_hole_xy(const thole& hole) {
  tpoint centre = as_written(hole.centre);
  forced([&] {
    for (auto [axis, coordinate] : {std::pair{'X', centre.x}, {'Y', centre.y}})
      rotary.wraps(axis) ? post_write_rotary(axis, coordinate, false) : post_write_axis(axis, coordinate);
  });
}

void tmilling_run::post_hole_heights(const thole& hole) {
  post_write_axis('Z', hole.bottom);
  post_write_r_plane(double{hole.top} + info_record.distance);
}

// On the axis of the depth, so with its sign.
void tmilling_run::post_write_r_plane(double height) { post_write_number('R', axes.negated[2] ? -height : height); }

int tmilling_run::tool_to_prepare() {
  int tool = next_tool_but(tool_record.number);
  return tool == tool_record.number ? 0 : tool;
}

int tmilling_run::next_tool_but(int tool) {
  std::int64_t place = sequence.place();
  int found = 0;
  while (found == 0 && !sequence.at_end()) {
    telement record = sequence.next();
    if (record.kind() != trfre) continue;
    int number = tmilling_tool::from(record).number;
    if (number != tool) found = number;
  }
  sequence.go_to(place);
  return found == 0 ? first_tool_ : found;
}

}  // namespace kv
