// A control follows random contours in the program of every machine that cuts along lines and arcs, under all its
// options, and finds them where the drawing has them, with the compensation on the right side.
#include "common/geometry/elements.hpp"
#include "common/records/wire_edm.hpp"
#include "common/text/format.hpp"
#include "post/contour/tests/contour_control.hpp"
#include "post/tests/support/followed_path.hpp"
#include "post/tests/support/post_program.hpp"

#include <algorithm>

namespace kv {
namespace {

constexpr float offset = 0.2F;
constexpr double wheel_width = 5;

struct tcontour_job {
  std::vector<telement> records, moves;

  void add(const std::string& text) {
    for (const telement& record : read_job(text)) records.push_back(record);
  }
  // `shift` is how far the program has it from there along X.
  void add(const std::vector<telement>& contour, double shift) {
    records.insert(records.end(), contour.begin(), contour.end());
    for (telement move : contour) {
      shift_element_to_origin(move, {-shift, 0});
      moves.push_back(move);
    }
  }
};

// For machines that read wire-EDM sequences a later pass runs back, unless they cut only once.
tcontour_job random_job(std::mt19937& random, const tpost_machine& machine) {
  const std::string_view name = machine.description.name;
  const bool mills = machine.description.process == maq_fresa;
  const bool cuts_once = name == "post_cut_01" || name == "post_laser_02";
  // The table of profiles doesn't tell the way between two operations.
  const std::size_t operations = name == "post_grind_09" ? 1 : 1 + random() % 2;
  tcontour_job job;
  job.add(mills ? "sequence text=x\nplanes tool_change=150,100,120 approach=50 distance=2"
                : "sequence text=x machine=wire\nreference at=0,0");
  const bool smooth = random() % 2 == 0;
  for (std::size_t i = 0; i < operations; ++i) {
    const tcontour_wishes wishes{.start = {100.0 * static_cast<double>(i), 0},
                                 .side = random() % 2 == 0 ? cp_esq : cp_dir,
                                 .smooth = smooth,
                                 .offset = offset};
    const std::vector<telement> contour = random_contour(random, wishes);
    const double shift = name == "post_grind_08" && wishes.side == cp_esq ? -wheel_width : 0;
    job.add(mills ? "operation text=op\nlevels top=1 bottom=-2\n"
                    "tool operation=profile number=3 register=4 speed=-1200 offset=0.2"
                  : "operation text=op machine=wire\nheights height=1 second=20");
    twire_pass pass{.operation = ue_perfil, .compensation = wishes.side, .technology = 12};
    if (!mills) job.records.push_back(pass.record());
    job.add(contour, shift);
    if (!mills && !cuts_once && random() % 2 == 0) {
      pass.number = 2;
      pass.compensation = wishes.side == cp_esq ? cp_dir : cp_esq;
      job.records.push_back(pass.record());
      job.add(reversed(contour), shift);
    }
    job.add("end");
  }
  return job;
}

tpath_rules rules_for(std::string_view machine, const tcontrol_values& options) {
  // Steps of 0.1 mm; as lines, an arc of less than 5 mm is a single one.
  if (machine == "post_cut_01" && !options.contains(120)) return {.tolerance = 0.3, .least_cosine = 0.7};
  if (machine == "post_cut_01") return {.tolerance = 1.6, .least_cosine = 0.3};
  if (machine == "post_grind_08") return {.offset = offset, .tells_side = false};
  if (machine.starts_with("post_laser")) return {.cuts_leads = false};
  if (machine == "post_wedm_34") return {.cuts_leads = false};  // it leaves fast
  // One has no codes for the side, one the same row for both, and the sander sees the drawing from behind.
  const bool tells_side = machine != "post_sander_01" && machine != "post_wedm_35" && machine != "post_grind_09";
  return {.tells_side = tells_side};
}

// What a program of contours needs, whatever the options are.
void set_fields(tpost_test& post) {
  if (post.machine == "post_edm_01") post.controls[110] = "5", post.controls[120] = "1";
  if (post.machine == "post_grind_01") post.controls.clear();  // its cycles tell only places
  if (post.machine == "post_grind_08") post.controls[105] = real_to_str(wheel_width, 0);
  if (post.machine == "post_sander_01") post.controls[110] = "0.5", post.controls[111] = "0.2";
}

// The sander takes each contour three times, the later ones a step lower.
std::vector<telement> with_passes(const std::vector<telement>& moves) {
  constexpr double step = 0.5 / 3;
  std::vector<telement> passes;
  for (const int pass : {0, 1, 2})
    for (telement move : moves) {
      shift_element_to_origin(move, {0, pass * step});
      passes.push_back(move);
    }
  return passes;
}

TEST(contour_programs, take_a_control_along_random_contours) {
  constexpr int jobs = 25;
  for (const tpost_machine* machine : post_machines()) {
    const std::string_view name = machine->description.name;
    if (name == "post_weld_01") continue;  // it goes from spot to spot
    std::mt19937 random(37);
    for (int i = 0; i < jobs; ++i) {
      const tcontour_job job = random_job(random, *machine);
      tpost_test post{.machine = name, .controls = random_options(*machine, random)};
      set_fields(post);
      const tpost_result result = post.run(job.records);
      EXPECT_EQ(result.error, 0) << name;
      const auto moves = name == "post_sander_01" ? with_passes(job.moves) : job.moves;
      const auto [cuts, refusal] = follow(result.program, dialect_of(name, post.controls));
      EXPECT_EQ(refusal, "") << name << "\n" << result.program;
      EXPECT_EQ(judge_path(cuts, moves, rules_for(name, post.controls)), "") << name << "\n" << result.program;
    }
  }
}

}  // namespace
}  // namespace kv
