// A control follows random jobs on every lathe, with random options: the tool has to run where its sequence says, with
// the right offset, compensation, spindle, coolant and tailstock. New machines are found by themselves.
#include "common/geometry/elements.hpp"
#include "common/records/lathe.hpp"
#include "post/lathe/tests/lathe_control.hpp"
#include "post/tests/support/post_program.hpp"

#include <cmath>
#include <limits>
#include <random>
#include <utility>

namespace kv {
namespace {

constexpr tpoint change_point{150, 100};

class tjob_maker {
 public:
  explicit tjob_maker(unsigned seed) : random_(seed) {}

  int pick(int low, int high) { return low + static_cast<int>(random_() % static_cast<unsigned>(high - low + 1)); }
  bool maybe(int one_in) { return pick(1, one_in) == 1; }

  std::vector<telement> make() {
    records_ = {text("Job", sf_seq), tpoint_record{.point = change_point, .role = po_troca}.record()};
    for (int count = pick(2, 6); count > 0; --count) {
      if (maybe(3)) add_way(tf_pdir);
      if (maybe(3)) add_way(tf_rdir);
      if (maybe(6) && records_.size() > 5) records_.push_back(tlathe_command{.code = tf_para}.record());
      if (maybe(8)) records_.push_back(tpoint_record{.point = {-80, 0}, .role = po_adic}.record());
      add_operation(pick(1, 4));
    }
    return records_;
  }

 private:
  static telement text(std::string_view words, tstr_flag flag) {
    return ttext_record{.text = words, .flag = flag, .machine = maq_torno}.record();
  }

  void add_way(int straight) {
    tlathe_command way{.code = static_cast<ttor_flag>(pick(straight, straight + 4))};
    way.value = way.code % 5 == 4 ? 7.5F : 60;
    records_.push_back(way.record());
  }

  void add_operation(int number) {
    tlathe_tool tool{.operation = ut_acab, .tool_kind = tft_geral};
    tool.number = tool.comp_register = static_cast<std::uint8_t>(number);
    tool.spindle_limit = static_cast<std::uint16_t>(pick(3, 30) * 100);
    tool.cutting_speed = static_cast<float>(pick(60, 220));
    tool.coolant = maybe(2), tool.reverse = maybe(4), tool.tailstock = maybe(3);
    tool.largest_radius = 20, tool.smallest_radius = 10;
    tool.pass_depth = 0.25F, tool.feed_1 = 0.15F;
    if (number == 2) tool.operation = ut_sang, tool.second_register = 12;
    if (number == 3) tool.operation = ut_rosca;
    if (number == 4) tool.operation = ut_furac, tool.width = 8, tool.angle = 2;
    for (const telement& record :
         {text("Turn", sf_usi), text(std::string(1, static_cast<char>('A' + number)), sf_fer), tool.record()})
      records_.push_back(record);
    if (number == 3)
      records_.push_back(tlathe_cycle{.cycle = cfx_roscar,
                                      .start = 0,
                                      .end = -18,
                                      .pitch = 2,
                                      .approach = 4,
                                      .overrun = 1,
                                      .external_diameter = 40,
                                      .internal_diameter = 37.6F,
                                      .profile_angle = 1,
                                      .starts = 1}
                             .record());
    else if (number == 4)
      records_.push_back(tlathe_cycle{.cycle = cfx_furar,
                                      .start = 0,
                                      .end = -static_cast<float>(pick(5, 40)),
                                      .pitch = 8,
                                      .smallest_infeed = 8,
                                      .approach = 2}
                             .record());
    else add_path(tool);
    records_.push_back(toperation_end{}.record());
  }

  // In along a line, a contour with compensation or without, and out along a line. A groove ends on the other edge.
  void add_path(const tlathe_tool& tool) {
    place_ = {static_cast<double>(pick(0, 50)) / 10, static_cast<double>(pick(200, 500)) / 10};
    const auto side = static_cast<tipo_compen>(tool.second_register != 0 ? cp_sem : pick(cp_sem, cp_dir));
    add_line(cp_sem, tool.comp_register);
    for (int count = pick(1, 5); count > 0; --count) {
      if (maybe(2)) add_line(side, maybe(3) ? 0 : tool.comp_register);
      else add_arc(side, tool.comp_register);
    }
    add_line(cp_sem, tool.comp_register);
    if (maybe(2)) add_line(cp_sem, 0, rapid_feed);
    if (tool.second_register != 0) add_line(cp_sem, tool.second_register);
  }

  void add_line(tipo_compen side, int offset, float feed = 0) {
    tpoint end{place_.x + pick(-150, 50) / 10.0, std::max(5.0, place_.y + pick(-50, 50) / 10.0)};
    add(segment_element({.start = place_, .end = end, .angle = direction_angle(place_, end)}), side, offset, feed);
    place_ = end;
  }

  void add_arc(tipo_compen side, int offset) {
    const double radius = pick(10, 40) / 10.0, start = pick(0, 359) * pi / 180;
    const double sweep = (maybe(4) ? pick(200, 300) : pick(20, 160)) * pi / 180 * (maybe(2) ? 1 : -1);
    const tpoint centre{place_.x - radius * std::cos(start), place_.y - radius * std::sin(start)};
    if (centre.y < radius + 1) return;
    tarc arc{
        .centre = centre, .start_angle = start, .end_angle = start + sweep, .radius = sweep > 0 ? radius : -radius};
    add(arc_element(arc), side, offset, 0);
    place_ = arc_end_points(arc).end;
  }

  void add(telement move, tipo_compen side, int offset, float feed) {
    set_element_compensation(move, side);
    set_element_comp_register(move, static_cast<std::uint8_t>(offset));
    set_element_feed(move, feed != 0 ? feed : static_cast<float>(pick(5, 40)) / 100);
    records_.push_back(move);
  }

  std::mt19937 random_;
  std::vector<telement> records_;
  tpoint place_;
};

// Where the control knows nothing, nothing is wrong.
bool is_at(const tpoint& place, const tpoint& wanted) {
  constexpr double rounded = 0.002;
  return !(std::fabs(place.x - wanted.x) > rounded) && !(std::fabs(place.y - wanted.y) > rounded);
}

// Compares what a control does with the records of its sequence.
class tjudge {
 public:
  tjudge(std::string_view machine, const tlathe_control& control)
      : machine_(machine), steps_(control.steps), control_(control) {
    for (const tlathe_step& step : steps_) front_ |= step.start().y < -0.001 || step.end().y < -0.001;
  }

  void judge(const std::vector<telement>& records) {
    for (std::size_t i = 0; i < records.size() && !HasFailure(); ++i) judge(records, i);
    follow_return(true);
    EXPECT_EQ(at_, steps_.size()) << "ways without a reason";
    for (const auto& [kind, place] : control_.events) {
      const bool is_away = is_at(place, mirrored(change_point)) || is_at(place, {});
      EXPECT_TRUE(is_away || (kind == 'C' && keeps_place_for_tailstock()))
          << kind << " at " << place.x << " " << place.y;
    }
  }

 private:
  static bool HasFailure() { return testing::Test::HasFailure(); }

  void judge(const std::vector<telement>& records, std::size_t i) {
    const telement& record = records[i];
    if (record.kind() == trcom) take_command(tlathe_command::from(record));
    if (record.kind() == trpon) stops_ |= tpoint_record::from(record).role != po_troca;
    if (record.kind() == trtor) {
      tool_ = tlathe_tool::from(record);
      if (tool_.operation >= ut_rosca) return;
      begin_operation(records[i + 1].segment().start);
    }
    if (record.kind() == trcfx) begin_cycle(tlathe_cycle::from(record));
    if (record.kind() == sgret || record.kind() == accir) judge_move(record, records[i + 1]);
    if (record.kind() == trnulo) {
      while (control_.has_marks && at_ < steps_.size() && steps_[at_].state.operation == operation_) ++at_;
      ++operation_;
    }
  }

  void take_command(const tlathe_command& command) {
    if (command.code == tf_para) stops_ = true;
    else (command.code < tf_rdir ? approach_ : retreat_) = command;
  }

  void begin_operation(const tpoint& start) {
    const bool new_tool = tool_.number != last_tool_, first = last_tool_ == 0;
    follow_return(!first && (new_tool || stops_));
    // Some machines begin at the change point again.
    if (at_ < steps_.size() && !(steps_[at_].start().x == steps_[at_].start().x) &&
        is_at(steps_[at_].end(), mirrored(change_point)))
      ++at_;
    last_tool_ = tool_.number;
    last_offset_ = tool_.comp_register;
    stops_ = false;
    start_radius_ = start.y;
    // This one believes that every operation begins at the change point.
    const tpoint from = machine_ == "post_lathe_24" ? mirrored(change_point) : place();
    follow(corners(approach_, from, mirrored(start)), "approach");
  }

  void begin_cycle(const tlathe_cycle& cycle) {
    tpoint entry{double{cycle.start} + cycle.approach, 0};
    if (cycle.cycle == cfx_roscar) entry.y = thread_radius();
    begin_operation(entry);
  }

  // How far from the thread its cycle begins depends on the machine.
  double thread_radius() {
    for (std::size_t i = at_; control_.has_marks && i < steps_.size() && steps_[i].state.operation == operation_; ++i)
      for (double radius : {20.0, 21.0, 22.2})
        if (!steps_[i].state.returning && std::fabs(std::fabs(steps_[i].end().y) - radius) < 0.002)
          return thread_radius_ = radius;
    return thread_radius_;
  }

  // The ways that leave the work for the change point, or for one that only the machine knows.
  void follow_return(bool needed) {
    bool unmarked = needed && !control_.has_marks;
    auto returns = [&] {
      if (at_ == steps_.size() || !control_.has_marks) return unmarked && at_ < steps_.size();
      return steps_[at_].state.returning && steps_[at_].state.operation == operation_;
    };
    // A stop before a new tool brings it there twice.
    while (returns()) {
      std::vector<tpoint> way = corners(retreat_, place(), mirrored(change_point));
      // Mazak-type lathes leave with the same tool as they will come.
      if (!leads_along(way)) way = corners(approach_, place(), mirrored(change_point));
      auto corner = way.begin();
      for (; returns() && (corner != way.end() || steps_[at_].from_zero); ++at_) {
        if (steps_[at_].from_zero) corner = way.end();
        else if (is_at(steps_[at_].end(), *corner)) ++corner;
        else break;
      }
      if (way.empty() || (returns() && corner != way.end()))
        return void(ADD_FAILURE() << "return by " << steps_[at_].move.text);
      way = corners(retreat_, place(), mirrored(change_point));
      unmarked &= !way.empty() && leads_along(way);
    }
    const tpoint now = at_ < steps_.size() ? steps_[at_].start() : control_.standing();
    EXPECT_TRUE(!needed || is_at(now, mirrored(change_point)) || is_at(now, {})) << "no return";
  }

  // Whether the next steps go there, as far as they are told in the work's coordinates.
  bool leads_along(const std::vector<tpoint>& way) const {
    for (std::size_t i = 0; i < way.size() && at_ + i < steps_.size(); ++i) {
      const tlathe_step& step = steps_[at_ + i];
      if (step.from_zero || step.state.returning != steps_[at_].state.returning) return true;
      if (!is_at(step.end(), way[i])) return false;
    }
    return true;
  }

  std::vector<tpoint> corners(const tlathe_command& way, const tpoint& from, const tpoint& to) const {
    const double over = way.code % 5 == 4 ? way.value : front_ ? -way.value : way.value;
    std::vector<tpoint> places;
    switch (way.code) {
      case tf_pxy:
      case tf_rxy:
        places = {{to.x, from.y}};
        break;
      case tf_pyx:
      case tf_ryx:
        places = {{from.x, to.y}};
        break;
      case tf_pxyc:
      case tf_rxyc:
        places = {{over, from.y}, {over, to.y}};
        break;
      case tf_pyxc:
      case tf_ryxc:
        places = {{from.x, over}, {to.x, over}};
        break;
      default:
        break;
    }
    places.push_back(to);
    tpoint last = from;
    std::erase_if(places, [&](const tpoint& place) {
      const tpoint before = std::exchange(last, place);
      return is_at(place, before) && !std::isnan(before.x) && !std::isnan(before.y);
    });
    return places;
  }

  void follow(const std::vector<tpoint>& way, std::string_view what) {
    for (const tpoint& corner : way) {
      if (point_distance(place(), corner) < 0.002) continue;
      if (at_ == steps_.size() || !is_at(steps_[at_].end(), corner) || !is_rapid(steps_[at_])) {
        ADD_FAILURE() << what << " to " << corner.x << " " << corner.y << " by "
                      << (at_ < steps_.size() ? steps_[at_].move.text : "nothing");
        return;
      }
      EXPECT_EQ(steps_[at_].move.side, 40) << steps_[at_].move.text;
      judge_state(steps_[at_++]);
    }
  }

  void judge_move(const telement& record, const telement& next) {
    const bool turns = record.kind() == accir;
    const auto [start, end] =
        turns ? arc_end_points(record.arc()) : tarc_ends{record.segment().start, record.segment().end};
    if (int offset = element_comp_register(record); offset != 0) last_offset_ = offset;
    tipo_compen side = element_compensation(record);
    if (side == cp_sem && (next.kind() == sgret || next.kind() == accir)) side = element_compensation(next);
    if (std::hypot(end.x - start.x, end.y - start.y) < 0.002) return;
    if (at_ == steps_.size()) {
      ADD_FAILURE() << "the program ends early";
      return;
    }
    const tlathe_step& step = steps_[at_++];
    SCOPED_TRACE(step.move.text);
    EXPECT_TRUE(is_at(step.start(), mirrored(start)) && !std::isnan(step.start().x + step.start().y));
    EXPECT_TRUE(is_at(step.end(), mirrored(end)));
    EXPECT_EQ(step.move.is_arc(), turns);
    const bool says_all_of_it = machine_ != "post_lathe_24" || std::fabs(arc_sweep(record.arc())) < pi;
    if (turns && says_all_of_it) {
      EXPECT_NEAR(step.move.turn.sweep, (front_ ? -1 : 1) * arc_sweep(record.arc()), 0.01);
      EXPECT_TRUE(std::hypot(step.move.turn.centre.x - record.arc().centre.x,
                             step.move.turn.centre.y - mirrored(record.arc().centre).y) < 0.05);
    }
    EXPECT_EQ(step.move.side, code_of(side));
    EXPECT_TRUE(kv::is_rapid(record) ? is_rapid(step) : step.move.motion != 0);
    judge_state(step);
    if (kv::is_rapid(record)) return;
    const double feed = element_feed(record);
    EXPECT_NEAR(step.move.feed, step.state.by_minute ? std::round(feed * step.state.last_s) : feed, 0.0006);
    judge_spindle(step.state);
  }

  void judge_state(const tlathe_step& step) {
    const tlathe_state& state = step.state;
    SCOPED_TRACE(step.move.text);
    const bool names_tools = machine_ != "post_lathe_14" && machine_ != "post_lathe_16";
    EXPECT_TRUE(!names_tools || state.tool == tool_.number) << state.tool;
    EXPECT_EQ(state.offset, !control_.numbers_edges ? last_offset_ : last_offset_ == tool_.second_register ? 2 : 1);
    if (machine_ == "post_lathe_24") return;
    EXPECT_NE(state.spindle, 0);
    EXPECT_EQ(state.tailstock, tool_.tailstock);
    EXPECT_TRUE(state.coolant == tool_.coolant || forgets_coolant()) << "coolant";
  }

  // Which code turns forwards is the operator's choice, but it has to be the same for all tools.
  void judge_spindle(const tlathe_state& state) {
    const int forwards = tool_.reverse ? 7 - state.spindle : state.spindle;
    if (forwards_ == 0) forwards_ = forwards;
    EXPECT_TRUE(forwards == forwards_ || machine_ == "post_lathe_24") << "it turns the other way";
    if (state.speed == 0) return;
    auto speed_at = [&](double radius) {
      return std::round(std::min(tool_.cutting_speed * 1000 / (2 * pi * radius), 1.0 * tool_.spindle_limit));
    };
    const bool expected = state.constant_speed ? state.speed == tool_.cutting_speed
                                               : state.speed == speed_at(start_radius_) || state.speed == speed_at(15);
    EXPECT_TRUE(expected) << "S" << state.speed;
  }

  bool is_rapid(const tlathe_step& step) const {
    const double by_minute = step.move.feed * (step.state.by_minute ? 1 : step.state.last_s);
    return control_.has_rapids ? step.move.motion == 0 : by_minute > 345 && by_minute < 1005;
  }

  int code_of(tipo_compen side) const {
    if (side == cp_sem || machine_ == "post_lathe_24") return 40;
    if (machine_ == "post_lathe_23") return side == cp_esq ? 41 : 40;
    return (side == cp_esq) == (!front_ || machine_ == "post_lathe_16") ? 41 : 42;
  }

  // Each operation switches it on again, but not always off.
  bool forgets_coolant() const {
    return machine_ == "post_lathe_15" || machine_ == "post_lathe_04" || machine_ == "post_lathe_17";
  }
  bool keeps_place_for_tailstock() const {
    return machine_ == "post_lathe_02" || machine_ == "post_lathe_04" || machine_ == "post_lathe_17";
  }

  tpoint mirrored(const tpoint& point) const { return {point.x, front_ ? -point.y : point.y}; }
  tpoint place() const {
    const bool has_next = at_ < steps_.size() && (!control_.has_marks || steps_[at_].state.operation == operation_);
    if (has_next) return steps_[at_].start();
    return at_ == 0 ? tpoint{} : steps_[at_ - 1].end();
  }

  const std::string_view machine_;
  const std::vector<tlathe_step>& steps_;
  const tlathe_control& control_;
  bool front_ = false;
  std::size_t at_ = 0;
  int operation_ = 0, last_tool_ = 0, last_offset_ = 0, forwards_ = 0;
  double start_radius_ = 0, thread_radius_ = 21.2;
  bool stops_ = false;
  tlathe_tool tool_;
  tlathe_command approach_{.code = tf_pdir}, retreat_{.code = tf_rdir};
};

// The number of the option with this English caption; 0 = it has none.
int option_called(const tpost_machine& machine, std::string_view caption) {
  const tdialog_description dialog = machine.dialog(ingles);
  for (int id = first_option; id <= last_option; ++id)
    if (const tcontrol_description* control = find_control(dialog.content, id); control && control->caption == caption)
      return id;
  return 0;
}

class every_lathe : public testing::TestWithParam<const tpost_machine*> {};

TEST_P(every_lathe, runs_as_the_sequence_says) {
  constexpr unsigned jobs = 20;
  const tpost_machine& machine = *GetParam();
  const std::string_view name = machine.description.name;
  tscratch folder;
  const tpath ini = folder.file("marks.ini", std::string(marked_blocks));
  unsigned judged = 0;
  for (unsigned seed = 1; seed <= jobs && !HasFailure(); ++seed) {
    tjob_maker maker(seed);
    tdialog_program nobody;
    auto dialog = make_plain_dialog(machine.dialog(portugues), nobody);
    auto ticked = [&](std::string_view caption) {
      const int id = option_called(machine, caption);
      return id != 0 && dialog->checked(id);
    };
    tpost_test test{.machine = name, .ini = ini};
    if (dialog->has(105)) test.controls[105] = "999";  // no line has the special feed of a vertical lathe
    for (int id = first_option; id <= last_option; ++id)
      if (dialog->has(id) && maker.maybe(3) && id != option_called(machine, "Dry-Run") &&
          id != option_called(machine, "Turning Tool ( Cycle )")) {
        test.controls[id] = "1";
        dialog->check(id, true);
      }
    const std::vector<telement> records = maker.make();
    const tpost_result result = test.run(records);
    if (result.error == fault::tool_clash) continue;  // a control with one offset a tool
    std::string options;
    for (const auto& [id, value] : test.controls) options.append(" ").append(std::to_string(id));
    SCOPED_TRACE(std::string(name).append(options).append("\n").append(result.program));
    ASSERT_EQ(result.error, 0);
    const bool in_diameters = option_called(machine, "X = Diameter") == 0 || ticked("X = Diameter");
    try {
      const tlathe_control control(name, result.program, in_diameters, ticked("Inverse POS H/AH"));
      tjudge(name, control).judge(records);
    } catch (const tcontrol_fault& refused) {
      ADD_FAILURE() << refused.what();
    }
    ++judged;
  }
  EXPECT_GT(judged, jobs / 10);
}
INSTANTIATE_TEST_SUITE_P(random_jobs, every_lathe, testing::ValuesIn(post_machines()),
                         [](const auto& machine) { return std::string(machine.param->description.name); });

}  // namespace
}  // namespace kv
