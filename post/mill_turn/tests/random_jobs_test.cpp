// A control follows random jobs on every lathe with driven tools, on the face, round the work and across it: the tool
// has to cut where its sequence says, at all levels, and with the right offset, compensation, spindle and coolant. New
// machines are found by themselves.
#include "common/geometry/elements.hpp"
#include "common/records/milling.hpp"
#include "devtools/jobs/loop_interpreter.hpp"
#include "post/mill_turn/tests/driven_control.hpp"
#include "post/tests/support/options.hpp"
#include "post/tests/support/post_program.hpp"

#include <algorithm>
#include <cmath>
#include <random>

namespace kv {
namespace {

constexpr double clearance = 50, distance_above = 2, retract = 10;

class tjob_maker {
 public:
  explicit tjob_maker(unsigned seed) : random_(seed) {}

  int pick(int low, int high) { return low + static_cast<int>(random_() % static_cast<unsigned>(high - low + 1)); }
  bool maybe(int one_in) { return pick(1, one_in) == 1; }

  // Work that goes round a cylinder has no compensation.
  std::vector<telement> make(bool wrapped) {
    records_ = {text("Job", sf_seq)};
    for (int count = pick(2, 5), i = 0; i < count; ++i) {
      if (i > 0 && maybe(5)) records_.push_back(tmilling_command{.code = ff_para}.record());
      add_operation(i, wrapped);
    }
    return records_;
  }

 private:
  static telement text(const std::string& words, tstr_flag flag) {
    return ttext_record{.text = words, .flag = flag, .machine = maq_fresa}.record();
  }

  void add_operation(int index, bool wrapped) {
    const int step = pick(1, 3), number = pick(1, 3);
    const bool finishes = maybe(3);
    tmilling_tool tool{.operation = uf_perfil, .coolant = maybe(2), .number = static_cast<std::uint8_t>(number)};
    tool.comp_register = static_cast<std::uint8_t>(maybe(5) ? 0 : finishes ? number + 10 : number);
    tool.compensation = wrapped ? cp_sem : static_cast<tipo_compen>(pick(cp_sem, cp_dir));
    tool.set_spindle_speed(pick(3, 20) * 100 * (maybe(4) ? -1 : 1));
    tool.diameter = 10, tool.plunge_feed = 60, tool.pass_depth = static_cast<float>(step);
    tool.comp_value = tool.comp_register == 0 ? 0 : finishes ? 5.2F : 5;
    for (const telement& record :
         {tmilling_planes{
              .tool_change = {150, 100, 120}, .plane_1 = clearance, .distance = distance_above, .plane_2 = retract}
              .record(),
          text("OP" + std::to_string(index), sf_usi),
          tmilling_levels{.top = 0, .bottom = -1.0 * step * pick(1, 3)}.record(), tool.record()})
      records_.push_back(record);
    if (maybe(5)) return add_holes(records_.back());
    place_ = {pick(5, 30) * 1.0, pick(-20, 20) * 1.0};
    add_line(cp_sem, 0);
    for (int i = pick(1, 4); i > 0; --i) {
      if (maybe(2)) add_line(tool.compensation, 0);
      else add_arc(tool.compensation);
    }
    add_line(cp_sem, 0);
    if (maybe(3)) {
      add_line(cp_sem, rapid_feed);
      add_line(cp_sem, 0);
    }
    records_.push_back(toperation_end{}.record());
  }

  void add_holes(telement& tool_record) {
    tmilling_tool tool = tmilling_tool::from(tool_record);
    tool.operation = uf_ciclo;
    tool_record = tool.record();
    records_.push_back(
        tcycle_step{.cycle = cfx_furar, .full_retract = maybe(2), .feed = 80, .largest_peck = 4}.record());
    for (int count = pick(1, 3); count > 0; --count)
      records_.push_back(thole{.centre = {pick(5, 30) * 1.0, pick(-20, 20) * 1.0}, .bottom = -10}.record());
    records_.push_back(toperation_end{}.record());
  }

  void add_line(tipo_compen side, float feed) {
    const tpoint end{place_.x + pick(1, 15), place_.y + pick(-10, 10)};
    add(segment_element({.start = place_, .end = end, .angle = direction_angle(place_, end)}), side, feed);
    place_ = end;
  }

  void add_arc(tipo_compen side) {
    const double radius = pick(2, 8), start = pick(0, 359) * pi / 180;
    const double sweep = (maybe(4) ? pick(200, 300) : pick(20, 160)) * pi / 180 * (maybe(2) ? 1 : -1);
    const tpoint centre{place_.x - radius * std::cos(start), place_.y - radius * std::sin(start)};
    const tarc arc{
        .centre = centre, .start_angle = start, .end_angle = start + sweep, .radius = sweep > 0 ? radius : -radius};
    add(arc_element(arc), side, 0);
    place_ = arc_end_points(arc).end;
  }

  void add(telement move, tipo_compen side, float feed) {
    set_element_compensation(move, side);
    set_element_feed(move, feed != 0 ? feed : static_cast<float>(pick(10, 90)) * 10);
    records_.push_back(move);
  }

  std::mt19937 random_;
  std::vector<telement> records_;
  tpoint place_;
};

bool is_same(double a, double b) { return std::fabs(a - b) < 0.02; }
bool stays(const tdriven_step& step) { return is_same(step.start.x, step.end.x) && is_same(step.start.y, step.end.y); }

class tjudge {
 public:
  tjudge(const std::vector<tdriven_step>& steps, bool wrapped, bool numbers_edges, bool knows_direction)
      : steps_(steps), wrapped_(wrapped), numbers_edges_(numbers_edges), knows_direction_(knows_direction) {}

  void judge(const std::vector<telement>& records) {
    std::vector<telement> path;
    for (const telement& record : records) {
      if (record.kind() == tralt) levels_ = tmilling_levels::from(record);
      if (record.kind() == trfre) take_tool(tmilling_tool::from(record));
      if (record.kind() == sgret || record.kind() == accir) path.push_back(record);
      if (record.kind() != trnulo) continue;
      judge_operation(path);
      path.clear();
      ++operation_;
    }
  }

 private:
  void take_tool(const tmilling_tool& tool) {
    const bool same = tool.number == tool_.number;
    offset_ = tool.comp_register != 0 || !same ? tool.comp_register : offset_;
    tool_ = tool;
  }

  void judge_operation(const std::vector<telement>& path) {
    std::vector<tdriven_step> cuts;
    for (const tdriven_step& step : steps_) {
      if (step.operation != operation_) continue;
      SCOPED_TRACE(step.move.text);
      const bool pecks = tool_.operation == uf_ciclo && stays(step);
      if (step.rapid && !pecks) {
        const double lowest_end = stays(step) ? lowest(cuts) + distance_above : retract;
        EXPECT_FALSE(step.end.z < lowest_end - 0.01) << "a rapid way through the work";
      } else if (!step.rapid) {
        judge_state(step);
        if (!stays(step)) cuts.push_back(step);
      }
    }
    std::size_t at = 0;
    for (double level = levels_.top - tool_.pass_depth; level > levels_.bottom - 0.01; level -= tool_.pass_depth)
      for (std::size_t i = 0; i < path.size(); ++i) {
        if (is_rapid(path[i])) continue;
        const tipo_compen own = element_compensation(path[i]);
        const tipo_compen side = own == cp_sem && i + 1 < path.size() ? element_compensation(path[i + 1]) : own;
        judge_cut(cuts, at, path[i], side, level);
      }
    EXPECT_EQ(at, cuts.size());
  }

  double lowest(const std::vector<tdriven_step>& cuts) const {
    double z = levels_.top;
    for (const tdriven_step& cut : cuts) z = std::min<double>(z, cut.end.z);
    return z;
  }

  // Round the work an arc is several cuts.
  void judge_cut(const std::vector<tdriven_step>& cuts, std::size_t& at, const telement& record, tipo_compen side,
                 double level) {
    const bool turns = record.kind() == accir;
    const auto [start, end] =
        turns ? arc_end_points(record.arc()) : tarc_ends{record.segment().start, record.segment().end};
    for (bool first = true; at < cuts.size(); first = false) {
      const tdriven_step& cut = cuts[at++];
      SCOPED_TRACE(cut.move.text);
      EXPECT_TRUE(!first || (is_same(cut.start.x, start.x) && is_same(cut.start.y, start.y)));
      EXPECT_TRUE(is_same(cut.start.z, level) && is_same(cut.end.z, level));
      EXPECT_EQ(cut.move.side, side == cp_esq ? 41 : side == cp_dir ? 42 : 40);
      EXPECT_TRUE(wrapped_ || cut.move.feed == std::round(element_feed(record))) << cut.move.feed;
      if (turns && wrapped_) {
        const tarc arc = record.arc();
        EXPECT_NEAR(std::hypot(cut.end.x - arc.centre.x, cut.end.y - arc.centre.y), std::fabs(arc.radius), 0.05);
      } else {
        EXPECT_NEAR(cut.move.turn.sweep, turns ? arc_sweep(record.arc()) : 0, 0.02);
      }
      if (is_same(cut.end.x, end.x) && is_same(cut.end.y, end.y)) return;
      if (!turns || !wrapped_ || testing::Test::HasFailure()) break;
    }
    ADD_FAILURE() << "no cut to " << end.x << " " << end.y << " at " << level;
  }

  void judge_state(const tdriven_step& step) {
    EXPECT_EQ(step.tool, tool_.number);
    // Behind a return with G53 and T00, post_lathe_01, 03 and 05 don't call the same tool again.
    const int offset = !numbers_edges_ ? offset_ : offset_ == tool_.number ? 1 : 2;
    EXPECT_TRUE(step.offset == offset || step.offset_cancelled) << step.offset << " for " << offset;
    EXPECT_EQ(step.speed, std::abs(tool_.spindle_speed()));
    EXPECT_EQ(step.coolant, tool_.coolant);
    EXPECT_EQ(step.spindle, tool_.spindle_speed() > 0 || !knows_direction_ ? 3 : 4);
  }

  const std::vector<tdriven_step>& steps_;
  const bool wrapped_, numbers_edges_, knows_direction_;
  int operation_ = 0, offset_ = 0;
  tmilling_levels levels_;
  tmilling_tool tool_;
};

class every_driven_tool : public testing::TestWithParam<const tpost_machine*> {
 protected:
  void run(unsigned seed, tsurface surface) {
    const tpost_machine& machine = *GetParam();
    const int loop = option_called(machine, "Parameterize"), face = option_called(machine, "Face"),
              diameter = option_called(machine, "Diameter"), vertical = option_called(machine, "Vertical Tool");
    tjob_maker maker(seed);
    tpost_test test{.machine = machine.description.name};
    tdialog_program nobody;
    auto dialog = make_plain_dialog(machine.dialog(portugues), nobody);
    for (int id = first_option; id <= last_option; ++id)
      if (dialog->has(id) && id != loop && id != face && id != diameter && id != vertical && maker.maybe(3))
        test.controls[id] = "1";
    const bool wrapped = surface == tsurface::round;
    if (surface == tsurface::face) test.controls[face] = "1";
    if (surface == tsurface::vertical_tool) test.controls[vertical] = "1";
    if (wrapped) test.controls[108] = "20";
    const bool inverse = wrapped && maker.maybe(3), incremental = wrapped && maker.maybe(3);
    if (inverse) test.controls[110] = "1";
    if (incremental) test.controls[111] = "1";
    std::string options;
    for (const auto& [id, value] : test.controls) options.append(" ").append(std::to_string(id));
    const std::vector<telement> records = maker.make(wrapped);
    const tpost_result result = test.run(records);
    SCOPED_TRACE(options + "\n" + result.program);
    ASSERT_EQ(result.error, 0);
    auto writes = [&](std::string_view text) { return result.program.find(text) != std::string::npos; };
    try {
      const tdriven_control control(result.program, surface, inverse, incremental);
      tjudge(control.steps, wrapped, writes("D1 ") || writes("D2 "), !writes("M74") && !writes("M114")).judge(records);
    } catch (const tcontrol_fault& refused) {
      ADD_FAILURE() << refused.what();
    }
    if (incremental) return;
    test.controls[loop] = "1";
    const std::string looped = test.run(records).program;
    EXPECT_EQ(cuts_of(looped, surface), cuts_of(result.program, surface)) << looped;
  }

  // What a control runs below the top.
  static std::vector<tstep> cuts_of(const std::string& program, tsurface surface) {
    constexpr std::int64_t millimetre = 10000;
    std::vector<tstep> steps = run_loops(program);
    std::erase_if(steps, [&](const tstep& step) {
      const bool across = surface == tsurface::round || surface == tsurface::vertical_tool;
      const std::int64_t top = surface == tsurface::round ? 2 * static_cast<std::int64_t>(base_radius) * millimetre : 0;
      return step.rapid || (across ? step.x : step.z) > top;
    });
    return steps;
  }
};

TEST_P(every_driven_tool, cuts_as_the_sequence_says) {
  constexpr unsigned jobs = 20;
  const bool has_c_axis = option_called(*GetParam(), "Face") != 0;
  for (unsigned seed = 1; seed <= jobs && !HasFailure(); ++seed) {
    run(seed, has_c_axis ? tsurface::face : tsurface::axial_tool);
    if (!HasFailure()) run(seed, has_c_axis ? tsurface::round : tsurface::vertical_tool);
  }
}
INSTANTIATE_TEST_SUITE_P(random_jobs, every_driven_tool, testing::ValuesIn(post_machines()),
                         [](const auto& machine) { return std::string(machine.param->description.name); });

}  // namespace
}  // namespace kv
