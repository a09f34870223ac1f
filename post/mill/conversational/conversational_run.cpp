#include "post/mill/conversational/conversational_run.hpp"

#include "common/geometry/elements.hpp"
#include "common/text/format.hpp"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdlib>
#include <vector>

namespace kv {
namespace {

constexpr double same_height = 0.0005;

tmilling_table table_of(const tconversational_options& options) {
  return {
      .words = {.number = {.decimals = 4},
                .blocks = {.letter = "", .wrap = 10000},
                .comment_open = "; ",
                .comment_close = ""},
      .options = {.first_move_in_z = options.first_move_in_z, .depth_loop = options.depth_loop},
      .loop = {.start = "FN0:Q1=@ \nFN0:Q2=@ \nFN0:Q3=@ ",
               .label = "LBL@ ",
               .approach = "FN1:Q4=Q1+@ ",
               .next_level = "FN2:Q1=Q1-Q2",
               .again = "FN11:IF +Q1 GT +Q3 GOTO LBL@ "},
      .cycles_repeated = true,
      .tells_stock = true,
      .passes_reported = true,
  };
}

}  // namespace

tconversational_run::tconversational_run(tpost_job& of, const tconversational_options& options)
    : tmilling_run(of, table_of(options)), end_of_cuts_(options.end_of_cuts) {
  number_blocks = true;
  comp_side = cp_indef;
}

void tconversational_run::post_dispatch_record(const telement& record) {
  tmilling_run::post_dispatch_record(record);
  if (record.kind() == espi) move_unseen(element_end_point(record));
}

// The program's frame

void tconversational_run::post_program_frame(std::string_view word) {
  constexpr std::size_t longest = 8;
  job.program_number = remove_blanks(job.program_number).substr(0, longest);
  post_block([&] {
    post_write(word);
    post_write(" ");
    post_write(upper_str(job.program_number));
    post_write(" MM");
  });
}

void tconversational_run::post_blank_form() {
  post_block([&] {
    post_write("BLK FORM 0.1 ");
    post_write({&axes.letters[2], 1});
    post_write(" X");
    lowest_corner_ = char_count();
    post_write("+0000.000 Y-0010.000 Z-0010.000");
  });
  post_block([&] {
    post_write("BLK FORM 0.2 X");
    highest_corner_ = char_count();
    post_write("+0000.000 Y+0000.000 Z+0000.000");
  });
}

void tconversational_run::post_fill_blank_form() {
  constexpr int field_distance = 11;
  if (lowest_corner_ == 0) return;
  auto [lowest, highest] = stock_box();
  // Moves with heights of their own may tell none: then the Z fields stay as they are.
  for (std::size_t i = 0; i < lowest.size(); ++i) {
    auto behind = static_cast<std::int64_t>(i) * field_distance;
    post_patch_number(lowest_corner_ + behind, lowest[i]);
    post_patch_number(highest_corner_ + behind, highest[i]);
  }
}

// Words

void tconversational_run::post_write_value(std::string_view before, double value) {
  post_write(before);
  post_write(number_text(value));
  post_write(words.separator);
}

void tconversational_run::post_set_compensation(tipo_compen side) {
  if (side == comp_side) return;
  if (side == cp_sem) post_write("R0");
  else if (side == cp_esq) post_write("RL");
  else if (side == cp_dir) post_write("RR");
  post_write(words.separator);
  comp_side = side;
}

void tconversational_run::post_set_feed(double value) {
  int whole = whole_number(value);
  motion_mode = whole >= int(rapid_feed) ? rapido : lento;
  if (motion_mode == rapido) post_write("F MAX ");
  else if (whole != feed || force_words) post_write_int('F', whole);
  else post_write(" ");
  feed = whole;
}

void tconversational_run::post_write_rotary(char axis, double coordinate, bool first) {
  std::string word = axis_word(axis, coordinate);
  if (rotary.incremental && !first && !word.empty()) post_write("I");
  post_write(word);
}

void tconversational_run::post_rapid_end() {
  post_set_compensation(cp_sem);
  post_set_feed(rapid_feed);
}

void tconversational_run::post_cut_end() {
  if (option(end_of_cuts_)) post_write_m(90);
}

// Path moves

void tconversational_run::post_line(const telement& record) {
  tsegment segment = record.segment();
  post_block([&] {
    post_write("L ");
    post_write_xy(segment.end);
    if (record.kind() == seg3) post_write_axis('Z', tsloping_segment::from(record).end_z);
    post_set_compensation(element_compensation(record));
    motion_mode = is_rapid(record) ? rapido : lento;
    post_set_feed_rotary(element_feed(record), segment.angle);
    post_cut_end();
  });
}

void tconversational_run::post_slope(const tpoint& to, double z, double speed, double direction) {
  post_block([&] {
    post_write("L ");
    post_write_xy(to);
    post_write_axis('Z', z);
    post_set_compensation(cp_sem);
    motion_mode = lento;
    post_set_feed_rotary(speed, direction);
    post_cut_end();
  });
}

void tconversational_run::post_arc(const telement& record) {
  constexpr double smallest_radius = 0.5;
  tarc arc = record.arc();
  double sweep = arc_sweep(arc), radius = std::fabs(arc.radius);
  bool about_pole = radius < smallest_radius || is_near_half_circle(sweep);
  if (about_pole) post_pole(arc.centre);
  post_block([&] {
    post_write(about_pole ? "C " : "CR ");
    post_write_xy(arc_end_points(arc).end);
    if (!about_pole) post_write_number('R', std::fabs(sweep) < pi ? radius : -radius);
    post_turn_end(record);
  });
}

void tconversational_run::post_pole(const tpoint& centre) {
  post_block([&] {
    post_write("CC ");
    post_write_number('X', centre.x);
    post_write_number('Y', centre.y);
  });
}

void tconversational_run::post_turn_end(const telement& record) {
  post_write(record.arc().radius > 0 ? "DR+ " : "DR- ");
  post_set_compensation(element_compensation(record));
  post_set_feed(element_feed(record));
  post_cut_end();
}

void tconversational_run::post_helix(const telement& record) {
  thelix helix = thelix::from(record);
  post_pole(helix.arc.centre);
  auto turn_by = [&](double degrees, double z) {
    post_block([&] {
      post_write("CP IP");
      post_write_number('A', degrees);
      post_write_axis('Z', z);
      post_turn_end(record);
    });
  };
  double whole_turn = helix.arc.radius > 0 ? 360 : -360;
  for (int turn = 1; turn <= helix.turns; ++turn) turn_by(whole_turn, helix.start_z + double{helix.pitch} * turn);
  if (!stands_at(arc_end_points(helix.arc).end))
    turn_by(rad_to_deg(arc_sweep(helix.arc)), helix.start_z + helix_advance(record));
}

// Depths

void tconversational_run::post_level(std::string_view parameter, double height) {
  if (!in_loop()) return post_write_axis('Z', height);
  post_write({&axes.letters[2], 1});
  post_write(parameter);
}

void tconversational_run::post_plunge(bool ramp) {
  double step = ramp ? passes.step() : 0;
  double level = tool_record.own_heights ? element_start_z(current) : passes.level() + step;
  post_block([&] {
    post_level("+Q4 ", level + info_record.distance);
    post_rapid_end();
  });
  if (ramp && in_loop()) post_block([&] { post_write_value("FN1:Q5=Q1+", step); });
  post_block([&] {
    post_level(ramp ? "+Q5 " : "+Q1 ", level);
    post_set_compensation(cp_sem);
    post_set_feed(tool_record.plunge_feed);
  });
}

void tconversational_run::post_param_move(const tposition& to, double speed) {
  double above = passes.step() - passes.top() + to.z;
  bool apart = in_loop() && std::fabs(above) > same_height;
  if (apart) post_block([&] { post_write_value("FN1:Q6=Q1+", above); });
  post_block([&] {
    if (speed < rapid_feed) post_write("L ");
    post_write_xy({to.x, to.y});
    post_level(apart ? "+Q6 " : "+Q1 ", tool_record.own_heights ? to.z : passes.level() + above);
    post_set_compensation(cp_sem);
    post_set_feed(speed);
  });
}

// Half the depth stands for all levels.
void tconversational_run::time_plunge() {
  double middle = (depth_record.top + depth_record.bottom) / 2, above = middle + info_record.distance;
  add_move_z(rapid_feed, info_record.plane_1, above, in_loop());
  add_move_z(tool_record.plunge_feed, above, middle, in_loop());
}

void tconversational_run::time_param_move(const tposition& /*from*/, const tposition& to, double speed) {
  auto [x, y] = position();
  double above = passes.step() - passes.top() + to.z;
  time.time_add_move(speed, {static_cast<float>(x), static_cast<float>(y)}, {to.x, to.y, static_cast<float>(above)},
                     in_loop());
}

// Positioning

void tconversational_run::post_operation_start() {
  if (!first_move_in_z) post_block([&] { post_rapid_words(start_point); });
}

void tconversational_run::post_rapid_words(const tpoint& point) {
  post_write("L ");
  forced([&] { post_write_xy(point, true); });
  post_rapid_end();
}

void tconversational_run::post_approach_words(int tool) {
  post_write_axis('Z', info_record.plane_1);
  post_rapid_end();
  bool on = tool != 0 && tool_record.coolant;
  if (on != coolant_on) post_coolant(on);
}

void tconversational_run::post_retract_words() {
  post_write_axis('Z', info_record.plane_2);
  post_rapid_end();
}

void tconversational_run::post_index_table(double angle) {
  post_block([&] {
    post_write_number(rotary.rotary_letter, rad_to_deg(angle));
    post_rapid_end();
  });
}

void tconversational_run::post_tool_change_retract(bool /*at_end*/) {
  post_block([&] {
    post_write_axis('Z', info_record.tool_change.z);
    post_rapid_end();
    post_spindle_stop();
  });
  time_tool_change_retract();
}

void tconversational_run::post_change_position(int m_code) {
  post_block([&] {
    post_rapid_to({info_record.tool_change.x, info_record.tool_change.y}, false);
    post_write_m(m_code);
  });
}

void tconversational_run::post_program_stop() {
  post_tool_change_retract(true);
  post_change_position(0);
}

// Tools

void tconversational_run::post_tool_call() {
  spindle_speed = tool_record.spindle_speed();
  post_write("TOOL CALL " + int_to_str(tool_record.number));
  post_write(words.separator);
  post_write({&axes.letters[2], 1});
  post_write(" ");
  post_write_int('S', std::abs(spindle_speed));
}

void tconversational_run::post_new_speed() {
  int before = spindle_speed, speed = tool_record.spindle_speed();
  post_block([&] { post_tool_call(); });
  // It stands after a stop, and the call doesn't tell the direction.
  if ((speed > 0 && before <= 0) || (speed < 0 && before >= 0)) post_block([&] { post_spindle_on(); });
}

// Fixed cycles

void tconversational_run::post_cycle_approach() {
  if (rotary.rotary_mode())
    post_block([&] {
      post_write("L ");
      post_write_number(rotary.wrap_x ? 'X' : 'Y', 0);
      post_rapid_end();
    });
  post_block([&] {
    post_write("L ");
    forced([&] { post_write_xy(start_point); });
    post_rapid_end();
  });
}

void tconversational_run::post_drill_point(const thole& hole) {
  called_above = false;
  post_cycle_words(hole);
  feed = rapid_feed;
  move_unseen(position());
  post_next_hole(hole);
}

void tconversational_run::post_next_hole(const thole& hole) {
  constexpr int call = 99;
  post_block([&] {
    post_write("L ");
    post_write_xy(hole.centre);
    post_rapid_end();
    if (called_above) post_write_m(call);
  });
  if (called_above) return;
  post_block([&] {
    post_write("L ");
    post_write_axis('Z', double{hole.top} + info_record.distance);
    post_rapid_end();
    post_write_m(call);
  });
  post_retract_clearance();
}

void tconversational_run::post_cycle(std::string_view title, std::span<const tcycle_line> lines) {
  constexpr std::string_view goes_on = " ~";
  post_block([&] {
    post_write("CYCL DEF ");
    post_write(title);
    post_write(goes_on);
  });
  for (const tcycle_line& line : lines) {
    post_write("    Q" + int_to_str(line.parameter) + " = ");
    post_write_value("", line.value);
    post_comment_line(line.comment);
    if (&line != &lines.back()) post_write(goes_on);
    post_end_block();
  }
}

tconversational_run::tcycle_line tconversational_run::safety_line() const {
  return {200, info_record.distance, "DISTANCIA SEGURANCA"};
}
tconversational_run::tcycle_line tconversational_run::depth_line(const thole& hole) const {
  return {201, double{hole.bottom} - hole.top, "PROFUNDIDADE"};
}
tconversational_run::tcycle_line tconversational_run::surface_line(const thole& hole) const {
  return {203, hole.top, "COORD. SUPERFICIE"};
}
tconversational_run::tcycle_line tconversational_run::retract_line(const thole& hole) const {
  return {204, double{info_record.plane_2} - hole.top, "2. DISTANCIA SEGURANCA"};
}

void tconversational_run::post_drill(const thole& hole) {
  double depth = std::fabs(double{hole.top} - hole.bottom);
  double largest = cycle_record.largest_peck, smallest = cycle_record.smallest_peck;
  std::vector<tcycle_line> lines = {
      safety_line(),
      depth_line(hole),
      {206, double(whole_number(cycle_record.feed)), "AVANCO INCREMENTO"},
      {202, largest > 0 ? largest : depth, "INCREMENTO"},
      {210, 0, "TEMPO ESPERA EM CIMA"},
      surface_line(hole),
      retract_line(hole),
  };
  if (pecks(hole)) {
    double count = std::round(std::max(0.0, depth - largest - smallest) / ((smallest + largest) / 2)) + 1;
    lines.insert(lines.end(), {{212, std::fabs(largest - smallest) / count, "REDUCAO INCREMENTO"},
                               {213, 0, "QTDE. QUEBRA CAVACO"},
                               {205, smallest, "INCREMENTO MINIMO"},
                               {211, cycle_record.dwell, "TEMPO ESP. EM BAIXO"},
                               {208, 10000, "AVANCO DE RETROCESSO"}});
  }
  post_cycle(pecks(hole) ? "203 FURAR UNIVERSAL" : "200 FURAR", lines);
  called_above = true;
}

void tconversational_run::post_bore(const thole& hole) {
  if (!cycle_record.feed_down) refuse(fault::no_such_cycle);
  std::vector<tcycle_line> lines = {
      safety_line(),
      depth_line(hole),
      {206, double(whole_number(cycle_record.feed)), "AVANCO INCREMENTO"},
      {211, cycle_record.dwell, "TEMPO ESP. EM BAIXO"},
      {208, double(whole_number(cycle_record.second_feed)), "AVANCO DE RETROCESSO"},
      surface_line(hole),
      retract_line(hole),
  };
  // Up again in rapid, the tool first leaves the wall.
  if (!cycle_record.feed_up) lines.push_back({214, 1, "DIRECAO DE AFASTAMENTO"});
  post_cycle(cycle_record.feed_up ? "201 MANDRILAR" : "202 MANDRILAR", lines);
  called_above = true;
}

void tconversational_run::post_tap(const thole& hole) {
  post_block([&] { post_write("CYCL DEF 2.0 ROSCA"); });
  post_block([&] { post_write_value("CYCL DEF 2.1 DIST. ", -double{info_record.distance}); });
  post_block([&] { post_write_value("CYCL DEF 2.2 PROF. ", double{hole.bottom} - hole.top); });
  post_block([&] { post_write_value("CYCL DEF 2.3 ESPERA ", 0); });
  post_block([&] {
    post_write("CYCL DEF 2.4 ");
    post_set_feed(tapping_feed(hole));
  });
}

}  // namespace kv
