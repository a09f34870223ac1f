// A control follows random jobs on every lathe, with random options: the tool has to run where its sequence says, with
// the right offset, compensation, spindle, coolant and tailstock. New machines are found by themselves.
#include "common/geometry/elements.hpp"
#include "post/lathe/tests/lathe_control.hpp"
#include "post/lathe/tests/random_job.hpp"
#include "post/tests/support/options.hpp"
#include "post/tests/support/post_program.hpp"

#include <cmath>
#include <map>
#include <utility>

namespace kv {
namespace {

// What the judge has to know of a machine that goes its own way.
struct thabits {
  bool names_tools = true;           // else their offsets alone
  bool names_states = true;          // of spindle, coolant and tailstock
  bool ends_coolant = true;          // for an operation without
  bool leaves_for_tailstock = true;  // with a tool that stays in use
  bool has_long_arcs = true;         // of more than half a circle
  bool begins_anew = false;          // each operation comes from the change point
  bool front_sides = true;           // tools in front of the spindle exchange G41 and G42
  bool has_left = true, has_right = true;
};
const std::map<std::string_view, thabits> habits_of{
    {"post_lathe_02", {.leaves_for_tailstock = false}},
    {"post_lathe_04", {.ends_coolant = false, .leaves_for_tailstock = false}},
    {"post_lathe_14", {.names_tools = false}},
    {"post_lathe_15", {.ends_coolant = false}},
    {"post_lathe_16", {.names_tools = false, .front_sides = false}},
    {"post_lathe_17", {.ends_coolant = false, .leaves_for_tailstock = false}},
    {"post_lathe_23", {.front_sides = false, .has_right = false}},
    {"post_lathe_24",
     {.names_states = false, .has_long_arcs = false, .begins_anew = true, .has_left = false, .has_right = false}},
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
      : habits_(habits_of.contains(machine) ? habits_of.at(machine) : thabits{}),
        steps_(control.steps),
        control_(control) {
    for (const tlathe_step& step : steps_) front_ |= step.start().y < -0.001 || step.end().y < -0.001;
  }

  void judge(const std::vector<telement>& records) {
    for (std::size_t i = 0; i < records.size() && !HasFailure(); ++i) judge(records, i);
    follow_return(true);
    EXPECT_EQ(at_, steps_.size()) << "ways without a reason";
    for (const auto& [kind, place] : control_.events) {
      const bool is_away = is_at(place, mirrored(change_point)) || is_at(place, {});
      EXPECT_TRUE(is_away || (kind == 'C' && !habits_.leaves_for_tailstock))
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
    if (at_ < steps_.size() && std::isnan(steps_[at_].start().x) && is_at(steps_[at_].end(), mirrored(change_point)))
      ++at_;
    last_tool_ = tool_.number;
    last_offset_ = tool_.comp_register;
    stops_ = false;
    start_radius_ = start.y;
    const tpoint from = habits_.begins_anew ? mirrored(change_point) : place();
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
    const bool says_all_of_it = habits_.has_long_arcs || std::fabs(arc_sweep(record.arc())) < pi;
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
    EXPECT_TRUE(!habits_.names_tools || state.tool == tool_.number) << state.tool;
    EXPECT_EQ(state.offset, !control_.numbers_edges ? last_offset_ : last_offset_ == tool_.second_register ? 2 : 1);
    if (!habits_.names_states) return;
    EXPECT_NE(state.spindle, 0);
    EXPECT_EQ(state.tailstock, tool_.tailstock);
    EXPECT_TRUE(state.coolant == tool_.coolant || !habits_.ends_coolant) << "coolant";
  }

  // Which code turns forwards is the operator's choice, but it has to be the same for all tools.
  void judge_spindle(const tlathe_state& state) {
    const int forwards = tool_.reverse ? 7 - state.spindle : state.spindle;
    if (forwards_ == 0) forwards_ = forwards;
    EXPECT_TRUE(forwards == forwards_ || !habits_.names_states) << "it turns the other way";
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
    if (side == cp_sem || !(side == cp_esq ? habits_.has_left : habits_.has_right)) return 40;
    return (side == cp_esq) == (front_ && habits_.front_sides) ? 42 : 41;
  }

  tpoint mirrored(const tpoint& point) const { return {point.x, front_ ? -point.y : point.y}; }
  tpoint place() const {
    const bool has_next = at_ < steps_.size() && (!control_.has_marks || steps_[at_].state.operation == operation_);
    if (has_next) return steps_[at_].start();
    return at_ == 0 ? tpoint{} : steps_[at_ - 1].end();
  }

  const thabits habits_;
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

class every_lathe : public testing::TestWithParam<const tpost_machine*> {};

TEST_P(every_lathe, runs_as_the_sequence_says) {
  constexpr unsigned jobs = 20;
  const tpost_machine& machine = *GetParam();
  const std::string_view name = machine.description.name;
  tscratch folder;
  const tpath ini = folder.file("marks.ini", std::string(marked_blocks));
  unsigned judged = 0;
  for (unsigned seed = 1; seed <= jobs && !HasFailure(); ++seed) {
    trandom_job job(seed);
    tdialog_program nobody;
    auto dialog = make_plain_dialog(machine.dialog(portugues), nobody);
    auto ticked = [&](std::string_view caption) {
      const int id = option_called(machine, caption);
      return id != 0 && dialog->checked(id);
    };
    tpost_test test{.machine = name, .ini = ini};
    if (dialog->has(105)) test.controls[105] = "999";  // no line has the special feed of a vertical lathe
    for (int id = first_option; id <= last_option; ++id)
      if (dialog->has(id) && job.maybe(3) && id != option_called(machine, "Dry-Run") &&
          id != option_called(machine, "Turning Tool ( Cycle )")) {
        test.controls[id] = "1";
        dialog->check(id, true);
      }
    const std::vector<telement> records = job.make();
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
