// A control follows random contours in the program of every wire-EDM machine, under all its options, and finds both
// guides on their way, with the compensation on the right side.
#include "common/geometry/elements.hpp"
#include "common/records/wire_edm.hpp"
#include "post/tests/support/followed_path.hpp"
#include "post/tests/support/post_program.hpp"
#include "post/wire/tests/wire_control.hpp"
#include "post/wire/wire_moves.hpp"

#include <algorithm>
#include <cmath>

namespace kv {
namespace {

constexpr float wire_offset = 0.11F;

// Most machines tell the way of both guides and the side of the compensation.
tpath_rules rules_for(std::string_view machine, const tcontrol_values& options) {
  constexpr double coming_together = 0.35;  // of the guides, before the end of the way out
  const std::map<std::string_view, tpath_rules> rules = {
      {"post_wedm_02", {.tells_side = false}},
      {"post_wedm_04", {.lead_tolerance = coming_together}},
      {"post_wedm_07", {.lead_tolerance = coming_together}},
      {"post_wedm_24", {.tells_side = !options.contains(125)}},  // five axes
      {"post_wedm_29", {.tells_side = false}},
      {"post_wedm_30", {.offset = wire_offset, .tells_side = false}},
      {"post_wedm_31", {.offset = wire_offset, .tells_side = false}},
      {"post_wedm_33", {.tells_side = false}},
  };
  const auto own = rules.find(machine);
  return own != rules.end() ? own->second : tpath_rules{};
}
bool tells_upper_guide(std::string_view machine) {
  constexpr std::string_view others[] = {"post_wedm_02", "post_wedm_23", "post_wedm_29", "post_wedm_30",
                                         "post_wedm_31"};
  return std::ranges::count(others, machine) == 0;
}

// The contour turned, larger and elsewhere, with its ways in and out from and to the same places.
std::vector<telement> second_profile(std::vector<telement> contour) {
  constexpr double turn = 0.05, size = 1.1;
  const tpoint fixed = element_start_point(contour[1]), shift{0.3, -0.2};
  auto image = [&](const tpoint& point) {
    const tpoint way = point - fixed;
    return fixed + shift + size * point_distance(way, {}) * point_at({}, 1, direction_from({}, way) + turn);
  };
  for (telement& move : contour) {
    if (move.kind() == accir) {
      const tarc arc = move.arc();
      move.set_arc({image(arc.centre), normalize_angle(arc.start_angle + turn), normalize_angle(arc.end_angle + turn),
                    size * arc.radius});
      continue;
    }
    const auto [start, end, angle] = move.segment();
    const bool leads_in = is_lead(move) && &move == &contour.front(), leads_out = is_lead(move) && !leads_in;
    move.set_segment(segment_between(leads_in ? start : image(start), leads_out ? end : image(end)));
  }
  return contour;
}

struct twire_job {
  std::vector<telement> records = read_job("sequence text=x machine=wire\nreference at=0,0\n");
  std::vector<telement> lower, upper;  // the moves of both guides

  void add_pass(const twire_pass& pass, const std::vector<telement>& contour, const std::vector<telement>& second,
                std::size_t stop) {
    records.push_back(pass.record());
    auto add = [&](const telement& record, const telement& its_twin) {
      records.push_back(record);
      if (pass.has_twins()) records.push_back(its_twin);
    };
    auto stop_before = [](const telement& move) { return tpoint_record{.point = element_start_point(move)}.record(); };
    for (std::size_t i = 0; i < contour.size(); ++i) {
      if (i > 0 && i == stop) add(stop_before(contour[i]), stop_before(second[i]));
      add(contour[i], second[i]);
    }
    lower.insert(lower.end(), contour.begin(), contour.end());
    upper.insert(upper.end(), second.begin(), second.end());
  }

  // The wire stays in between two contours, and maybe cuts its way.
  void add_link(bool cuts, const tpoint& to) {
    records.push_back(twire_command{.code = cuts ? ef_scfu : ef_scfs}.record());
    if (!cuts) return;
    telement link = segment_element(segment_between(element_end_point(lower.back()), to));
    set_element_flag(link, flag_joint);
    lower.push_back(link);
    upper.push_back(link);
  }
};

twire_job random_job(std::mt19937& random) {
  auto one_in = [&](unsigned count) { return random() % count == 0; };
  twire_job job;
  const bool smooth = one_in(2);
  for (std::size_t operation = 0, count = 1 + random() % 2; operation < count; ++operation) {
    const tpoint start{10 + 100.0 * static_cast<double>(operation), 0};
    const auto contour = random_contour(random, {.start = start,
                                                 .side = one_in(2) ? cp_esq : cp_dir,
                                                 .smooth = smooth,
                                                 .technology = 2,
                                                 .offset = wire_offset,
                                                 .feed = 4});
    if (operation > 0 && one_in(3)) job.add_link(one_in(2), start);
    for (const telement& record : read_job("operation text=Op machine=wire\nheights height=0 second=30 effective=30"))
      job.records.push_back(record);
    twire_pass pass{.operation = one_in(3) ? ue_2perfis : ue_perfil,
                    .count = static_cast<std::uint8_t>(1 + random() % 2),
                    .comp_register = 1,
                    .comp_value = wire_offset,
                    .feed = 4,
                    .technology = 2};
    const auto second = pass.has_twins() ? second_profile(contour) : contour;
    for (pass.number = 1; pass.number <= pass.count; ++pass.number) {
      const bool runs_back = pass.number == 2;
      const auto way = runs_back ? reversed(contour) : contour;
      pass.compensation = element_compensation(way[1]);
      job.add_pass(pass, way, runs_back ? reversed(second) : second, one_in(4) ? 2 + random() % (way.size() - 3) : 0);
    }
    job.records.push_back(twire_end{}.record());
  }
  return job;
}

std::string judge(const std::string& program, std::string_view machine, const tcontrol_values& options,
                  const twire_job& job) {
  for (const tguide guide : {tguide::lower, tguide::upper}) {
    if (guide == tguide::upper && !tells_upper_guide(machine)) break;
    const auto [cuts, refusal] = follow(program, dialect_of(machine, options), guide);
    const auto& moves = guide == tguide::lower ? job.lower : job.upper;
    const std::string fault = refusal.empty() ? judge_path(cuts, moves, rules_for(machine, options)) : refusal;
    if (!fault.empty()) return (guide == tguide::lower ? "lower guide " : "upper guide ") + fault;
  }
  return {};
}

TEST(wire_programs, take_a_control_along_random_contours) {
  constexpr int jobs = 25;
  for (const tpost_machine* machine : post_machines()) {
    const std::string_view name = machine->description.name;
    if (name == "post_wedm_01") continue;  // its control makes the cuts itself
    std::mt19937 random(37);
    int followed = 0;
    for (int i = 0; i < jobs; ++i) {
      const twire_job job = random_job(random);
      tpost_test post{.machine = name, .controls = random_options(*machine, random)};
      const tpost_result result = post.run(job.records);
      if (result.error != 0) continue;  // not every machine takes every corner and profile
      ++followed;
      EXPECT_EQ(judge(result.program, name, post.controls, job), "") << name << "\n" << result.program;
    }
    EXPECT_GT(followed, 0) << name;
  }
}

}  // namespace
}  // namespace kv
