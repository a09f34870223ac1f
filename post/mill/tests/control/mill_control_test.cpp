// A control follows random jobs on every mill, with random options: it cuts what is drawn, on the right side and at the
// right depth. Other jobs come with --gtest_shuffle, and thousands with --gtest_repeat=100 as well.
#include "common/records/milling.hpp"
#include "post/mill/tests/choices.hpp"
#include "post/mill/tests/control/drawn_cuts.hpp"
#include "post/mill/tests/control/random_job.hpp"
#include "post/tests/support/post_program.hpp"

#include <algorithm>
#include <random>
#include <regex>

namespace kv {
namespace {

constexpr double cylinder = 20;

struct tset_up {
  tcontrol_values controls;
  std::string axes = "X,Y,Z";
  std::optional<twrapping> wrapping;
  std::vector<std::string> on;  // captions

  bool has(std::string_view caption) const { return std::ranges::count(on, caption) > 0; }
};

// Their programs can't be judged: no feed is true, the spindle is moved by hand, or the tool steps sideways.
bool is_left_out(const tchoice& choice) {
  constexpr std::string_view captions[] = {"Dry-Run", "Manual Z", "XZ", "YZ"};
  return std::ranges::count(captions, choice.control->caption) > 0;
}

std::vector<tchoice> random_choices(const std::vector<tchoice>& choices, std::mt19937& random) {
  std::vector<tchoice> chosen;
  std::map<const tdialog_item*, std::vector<tchoice>> groups;
  for (const tchoice& choice : choices) {
    if (is_left_out(choice)) continue;
    if (choice.group) groups[choice.group].push_back(choice);
    else if (random() % 2 == 0) chosen.push_back(choice);
  }
  for (const auto& [group, members] : groups) chosen.push_back(members[random() % members.size()]);
  return chosen;
}

tset_up random_set_up(const tpost_machine& machine, std::mt19937& random) {
  const tdialog_description dialog = machine.dialog(ingles);
  const std::vector<tchoice> choices = choices_of(dialog);
  tset_up result;
  for (const tchoice& choice : choices) result.controls[choice.control->id] = "0";
  for (const tchoice& choice : random_choices(choices, random)) {
    result.controls[choice.control->id] = "1";
    result.on.push_back(choice.control->caption);
    if (std::ranges::count(result.on.back(), ',') == 2) result.axes = result.on.back();
  }
  const bool has_plane = std::ranges::any_of(choices, [](const tchoice& c) { return c.control->caption == "XY Plan"; });
  if (has_plane && !result.has("XY Plan")) result.axes = "-X,Z,Y";
  if (result.has("Rotate XY")) result.axes = "-Y,X,Z";

  // In rapid post_mill_22 turns its table forwards only.
  const bool can_wrap = find_control(dialog.content, 108) && machine.description.name != "post_mill_22";
  if (!can_wrap || result.axes != "X,Y,Z" || random() % 4 != 0) return result;
  const bool wraps_x = random() % 2 == 0, inverse = random() % 2 == 0;
  result.controls.insert({{105, wraps_x ? "1" : "0"}, {106, wraps_x ? "0" : "1"}, {110, inverse ? "1" : "0"}});
  // Increments; those of post_mill_15 go on for X, see the test of its own.
  if (random() % 2 == 0 && machine.description.name != "post_mill_15") result.controls[111] = "1";
  result.controls[108] = std::to_string(cylinder);
  result.wrapping = {wraps_x ? 0 : 1, inverse ? -cylinder : cylinder};
  return result;
}

// What the machine's own page in the help tells of its control.
tmill_setting setting_of(std::string_view machine, const tset_up& set_up) {
  // The operator sees to the cutter's radius: one register for all tools, or none but the diameter.
  constexpr std::string_view without_radius[] = {"post_mill_06", "post_mill_11", "post_mill_35"};
  tmill_setting setting{.axes = taxis_names(set_up.axes), .wrapping = set_up.wrapping};
  setting.tells_radius = std::ranges::count(without_radius, machine) == 0 && !set_up.has("G49 with I");
  setting.starts_spindle = !set_up.has("Manual Rotation");
  if (machine == "post_mill_36") setting.axes = taxis_names("X,Y,-Z"), setting.feed_unit = 60;
  if (machine == "post_mill_09" && setting.wrapping) setting.wrapping->radius = cylinder;  // never inverse
  return setting;
}

// The operator sets the depth at a machine with a fixed loop.
constexpr float depth_of_fixed_loop = 0.5;
bool has_fixed_loop(std::string_view machine) {
  constexpr std::string_view machines[] = {"post_mill_38", "post_mill_39", "post_mill_40"};
  return std::ranges::count(machines, machine) > 0;
}
void set_depth(std::vector<telement>& job, float depth) {
  for (telement& record : job) {
    if (record.kind() == tralt) record = tmilling_levels{.bottom = -depth}.record();
    if (record.kind() != trfre) continue;
    tmilling_tool tool = tmilling_tool::from(record);
    tool.pass_depth = depth;
    record = tool.record();
  }
}

// The first job of a seed that the machine takes: not every control has cycles, or heights inside a path.
tpost_result run_random_job(const tpost_test& test, const tset_up& set_up, unsigned seed, std::vector<telement>& job) {
  const bool compensation = !set_up.wrapping;
  tjob_parts parts{.compensation = compensation};
  if (has_fixed_loop(test.machine)) parts.own_heights = parts.cycles = parts.ramps = false;
  tpost_result result;
  for (bool* part : {&parts.cycles, &parts.own_heights, &parts.ramps}) {
    job = read_job(random_job(seed, parts));
    result = test.run(job);
    if (result.error == 0) break;
    *part = false;
  }
  return result;
}

// What a control finds wrong with the program; empty when all is well.
std::string judge(const tpost_machine& machine, unsigned seed) {
  std::mt19937 random(seed);
  const tset_up set_up = random_set_up(machine, random);
  tpost_test test{.machine = machine.description.name, .controls = set_up.controls};
  std::vector<telement> job;
  tpost_result result = run_random_job(test, set_up, seed, job);
  // Where increments aren't marked, nobody can tell them from positionings.
  const std::regex marked("G91 A|IA[-0-9]");
  if (set_up.controls.contains(111) && !std::regex_search(result.program, marked)) {
    test.controls[111] = "0";
    result = test.run(job);
  }
  if (result.error != 0) return "refused with " + std::to_string(result.error);
  // Some write the word beside a wrapped axis as "y0".
  if (set_up.wrapping) result.program = std::regex_replace(result.program, std::regex(" [xy][+-]?[0-9.]+"), "");

  tmill_setting setting = setting_of(test.machine, set_up);
  setting.registers = drawn_registers(job);
  if (has_fixed_loop(test.machine)) set_depth(job, depth_of_fixed_loop), setting.lowest_way = depth_of_fixed_loop;
  std::string told;
  for (const bool absolute : {false, true}) {
    setting.absolute_centres = absolute;
    std::string found;
    try {
      found = difference(run_on_mill(result.program, setting), job);
    } catch (const std::runtime_error& fault) {
      found = fault.what();
    }
    if (found.empty()) return {};
    if (told.empty() || told.starts_with(off_its_circle)) told = found;
  }
  for (const auto& [id, value] : set_up.controls) told += " " + std::to_string(id) + "=" + value;
  return told + "\n" + readable(result.program);
}

TEST(mills, cut_what_is_drawn) {
  constexpr unsigned jobs = 25;
  const unsigned first = jobs * static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed());
  for (const tpost_machine* machine : post_machines())
    for (unsigned seed = first; seed < first + jobs; ++seed)
      ASSERT_EQ(judge(*machine, seed), "") << machine->description.name << ", seed " << seed;
}

}  // namespace
}  // namespace kv
