#include "cam/lathe/tests/judge.hpp"
#include "cam/tests/millings.hpp"

namespace kv::lathe_test {
namespace {

using milling_test::shown;

struct troughing_job {
  tmoves part = shaft();
  tlathe_tool_data tool = insert_tool();
  tpoint corner{1, 24};
  tmoves casting;
  double floor = 0;  // the side of the part that is not machined
  tlathe_params p = operation(ut_desb, tool);
  std::unique_ptr<tdocument> drawing = std::make_unique<tdocument>();

  tlathe_result make() {
    set_lathe_tool(p, tool);
    p.limit = corner;
    return lathe_roughing(*drawing, p, "ROUGH", lathe_tool_edge_limits(tool), work_contour(*drawing, part),
                          casting.empty() ? nullptr : &work_contour(*drawing, casting));
  }
  tpolygon body(const tmoves& side) const {
    return polygon(side, {{end_of(side).x, floor}, {start_of(side).x, floor}});
  }
  tverdict verdict() {
    const tpolygon stock =
        casting.empty() ? rectangle(corner, {std::min(start_of(part).x, end_of(part).x), floor}) : body(casting);
    return judge(*drawing, make(), stock, body(part), p.finishing ? 0 : std::min(p.face_allowance, p.radial_allowance));
  }
  void mirror() {
    part = mirrored(part), casting = mirrored(casting), tool = mirrored(tool);
    corner.y = -corner.y, floor = -floor, p.roughing_angle = -p.roughing_angle;
  }
  void choose(unsigned options) {
    p.diagonal_return = options & 1, p.pre_finishing = options & 2, p.finishing = options & 4;
    if (options & 8) part = reversed_moves(part);
    if (options & 16) mirror();
    p.face_allowance = p.radial_allowance = 0.4f;
  }
};

TEST(lathe_roughing, cuts_equal_levels_and_follows_the_floor) {
  troughing_job job{profile({{{0, 10}}, {{-20, 10}}, {{-20, 20}}}), insert_tool("C1200", 95), {0, 20}};
  job.p.roughing_depth = 4;
  EXPECT_EQ(shown(job.make().object->elements()), R"(
line 2,16.667 > -20,16.667 out sem
line -20,16.667 > -20,20 out sem
line -20,20 > 2,20 f9999 sem
line 2,20 > 2,14 f9999 sem
line 2,14 > 2,13.333 f-2 sem
line 2,13.333 > -20,13.333 out sem
line -20,13.333 > -20,16.667 out sem
line -20,16.667 > 2,16.667 f9999 sem
line 2,16.667 > 2,14 f9999 sem
line 2,14 > 2,13.333 f-2 sem
line 2,13.333 > 2,10 f9999 sem
line 2,10 > 0,10 out sem
line 0,10 > -20,10 out sem
line -20,10 > -20,13.333 out sem
line -20,13.333 > -19.9,13.333 out sem
)");
}

TEST(lathe_roughing, keeps_off_a_shaft_with_every_option) {
  for (unsigned options = 0; options < 32; ++options) {
    troughing_job job;
    job.choose(options);
    const tverdict verdict = job.verdict();
    EXPECT_EQ(verdict.faults, "") << options;
    const bool leaves_steps = job.p.diagonal_return && !job.p.pre_finishing;
    // 8 beside the face, 61 behind the wall that the edge can't follow; the allowance is 0.4 on 85 mm
    if (leaves_steps && !job.p.finishing) continue;
    EXPECT_NEAR(verdict.left, job.p.finishing ? 63 : 96, 8) << options;
  }
}

TEST(lathe_roughing, clears_castings_bores_faces_and_levels_on_corners) {
  const tmoves steps =
      profile({{{0, 10}}, {{-10, 10}}, {{-10, 14}}, {{-20, 14}}, {{-24, 18}}, {{-34, 14}}, {{-40, 14}}, {{-40, 24}}});
  const std::function<void(troughing_job&)> cases[]{
      [&](auto& job) { job.part = steps, job.tool = insert_tool("D1500"); },
      [](auto& job) {
        job.casting = profile(
            {{{3, 8}}, {{3, 15}, 2}, {{-12, 22}}, {{-25, 19}}, {{-45, 27}, 3}, {{-52, 27}}, {{-52, 24}}, {{-62, 24}}});
        job.corner = {10, 40};
      },
      [](auto& job) {
        job.part = profile({{{0, 30}}, {{-2, 28}}, {{-15, 28}, 2}, {{-15, 22}}, {{-30, 20}}, {{-30, 14}}});
        job.tool = mirrored(insert_tool("D0704")), job.corner = {1, 14}, job.floor = 40;
      },
      [](auto& job) {
        job.part = profile({{{0, 0}}, {{0, 8}}, {{-4, 8}}, {{-4, 15}}, {{-9, 18}}, {{-9, 24}}});
        job.tool = insert_tool("C1208", 95), job.p.roughing_angle = pi / 2;
      },
      [](auto& job) { job.p.roughing_angle = deg_to_rad(-15); },
      [](auto& job) { job.p.roughing_angle = deg_to_rad(20); },
      [](auto& job) { job.tool.centred = true; },
      [](auto& job) { job.tool = blade(bed_esq); },
      [](auto& job) { job.tool = blade(bed_dir); },
      [](auto& job) { job.tool = blade(bed_cen); }};
  for (const auto& prepare : cases) {
    for (const unsigned options : {0, 7, 8 + 1, 16 + 4}) {
      troughing_job job;
      prepare(job);
      job.choose(options);
      if (&prepare == cases) job.p.face_allowance = job.p.radial_allowance = 0;
      EXPECT_EQ(job.verdict().faults, "") << "case " << &prepare - cases << ", options " << options;
    }
  }
}

tmoves random_profile(trandom_contours& random) {
  std::vector<tcorner> corners{{{0, std::round(random.number(6, 18))}}};
  for (int i = 0; i < 7; ++i) {
    const tpoint last = corners.back().at;
    const double y = std::round(random.number(6, 21));
    corners.push_back({{last.x - std::round(random.number(3, 9)), last.y}, random.chance(0.3) ? 1.2 : 0});
    if (std::abs(y - last.y) < 3) corners.pop_back();
    else
      corners.push_back(
          {{corners.back().at.x - (random.chance(0.5) ? 0 : random.number(1, 8)), y}, random.chance(0.3) ? 1.0 : 0});
  }
  corners.push_back({corners.back().at - tpoint{5, 0}});
  return profile(corners);
}

TEST(lathe_roughing, keeps_off_random_profiles) {
  for (unsigned seed = 0; seed < 40; ++seed) {
    trandom_contours random(seed);
    troughing_job job{random_profile(random), seed % 3 == 0   ? insert_tool("C1208", 95)
                                              : seed % 3 == 1 ? insert_tool()
                                                              : insert_tool("V1604")};
    job.choose(static_cast<unsigned>(random.number(0, 32)));
    job.p.roughing_depth = static_cast<float>(random.number(1, 3));
    if (random.chance(0.3)) job.p.face_allowance = 0.1f;
    EXPECT_EQ(job.verdict().faults, "") << seed;
  }
}

TEST(lathe_roughing, keeps_off_random_profiles_at_an_angle_and_in_castings) {
  for (const unsigned seed : {7, 97, 229, 259, 80, 254, 278, 710}) {
    trandom_contours random(seed);
    troughing_job job{random_profile(random), random.chance(0.5) ? insert_tool("C1208", 95) : insert_tool()};
    auto top = [&](double x, double most) { return tcorner{{x, random.number(23, most)}}; };
    const double end = end_of(job.part).x;
    if (seed % 2 != 0) {
      job.p.roughing_angle = random.number(-0.4, 0.4);
    } else {
      job.casting =
          profile({{{3, start_of(job.part).y}}, top(2, 27), top(end / 3, 30), top(end / 2, 30), top(end, 30)});
      job.corner = {10, 45};
    }
    job.choose(static_cast<unsigned>(random.number(0, 32)));
    job.p.roughing_depth = static_cast<float>(random.number(1, 2.5));
    EXPECT_EQ(job.verdict().faults, "") << seed;
  }
}

TEST(lathe_roughing, is_the_same_when_mirrored_or_made_again_from_its_copies) {
  troughing_job job, other;
  job.choose(7);
  other.choose(16 + 7);
  const tdrawing_object& made = *job.make().object;
  EXPECT_EQ(shown(mirrored(moves_of(*other.make().object))), shown(made.elements()));
  const tlathe_params stored = tlathe_params::from(made.parameters);
  EXPECT_EQ(stored.roughing_depth, 2);
  EXPECT_EQ(stored.base_count, 1);
  const tlathe_result again =
      lathe_roughing(*job.drawing, stored, "AGAIN", lathe_tool_edge_limits(job.tool), *made.derived_link());
  EXPECT_EQ(moves_of(*again.object), moves_of(made));
}

TEST(lathe_roughing, fails_without_a_trace) {
  const std::pair<std::function<void(troughing_job&)>, int> cases[]{
      {[](auto& job) {
         job.corner = {62, -5};
       },
       406},
      {[](auto& job) { job.p.roughing_depth = 30; }, 302},
      {[](auto& job) { job.p.roughing_depth = 0; }, 256},
      {[](auto& job) { job.p.clearance = NAN; }, 256},
      {[](auto& job) { job.p.roughing_depth = 0.001f; }, 8}};
  for (const auto& [spoil, error] : cases) {
    troughing_job job;
    spoil(job);
    EXPECT_EQ(job.make().error, error);
    EXPECT_EQ(job.drawing->object_count(), 2);
    EXPECT_FALSE(job.drawing->undo_available());
  }
}

}  // namespace
}  // namespace kv::lathe_test
