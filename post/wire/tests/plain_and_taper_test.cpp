// Whole programs and reports of the families plain, measured_taper and taper_modes, and what no whole job of theirs
// shows.
#include "post/tests/support/whole_results.hpp"
#include "post/wire/tests/dialect_cases.hpp"

namespace kv {
namespace {

namespace job {
constexpr std::string_view plain = "samples/wire_plain.job", cutting = "samples/wire.job",
                           profiles = "samples/wire_profiles.job", links = "post/wire/tests/jobs/links.job",
                           cone = "post/wire/tests/jobs/cone.job";
}

const texpected_files expected{"post/wire/tests/expected/plain_and_taper/"};
// Edit 104 is the support, or the start line of post_wedm_32.
const twhole_result results[] = {
    expected("post_wedm_28_plain.cnc", job::plain),
    expected("post_wedm_28_links.cnc", job::links),
    expected("post_wedm_28_links.rel", job::links),
    expected("post_wedm_28_cone.cnc", job::cone),
    expected("post_wedm_28_profiles.cnc", job::profiles),
    expected("post_wedm_32_plain.cnc", job::plain),
    expected("post_wedm_32_plain.rel", job::plain),
    expected("post_wedm_32_links.cnc", job::links, {120}).with({{104, "100"}}),
    expected("post_wedm_33_plain.cnc", job::plain),
    expected("post_wedm_33_links.cnc", job::links, {120}),
    expected("post_wedm_33_links_independent.cnc", job::links, {120, 121}),
    expected("post_wedm_33_links_independent.rel", job::links, {120, 121}),
    expected("post_wedm_24_plain.cnc", job::plain),
    expected("post_wedm_24_links.cnc", job::links, {122, 123, 127, 128}),
    expected("post_wedm_24_cone.cnc", job::cone, {120, 124, 125, 126, 127}).with({{104, "10"}}),
    expected("post_wedm_24_cone.rel", job::cone, {120, 124, 125, 126, 127}).with({{104, "10"}}),
    expected("post_wedm_24_links_modals.cnc", job::links, {121}),
    expected("post_wedm_24_profiles.cnc", job::profiles, {125}),
    expected("post_wedm_27_plain.cnc", job::plain),
    expected("post_wedm_27_links.cnc", job::links),
    expected("post_wedm_27_cone.cnc", job::cone, {120, 121}).with({{104, "10"}}),
    expected("post_wedm_27_cutting.cnc", job::cutting, {121}),
    expected("post_wedm_27_profiles.cnc", job::profiles, {121}),
    expected("post_wedm_27_profiles.rel", job::profiles, {121}),
    expected("post_wedm_19_plain.cnc", job::plain),
    expected("post_wedm_19_links.cnc", job::links, {121, 122, 123}),
    expected("post_wedm_19_cone.cnc", job::cone, {120, 124, 125}).with({{104, "10"}}),
    expected("post_wedm_19_cone.rel", job::cone, {120, 124, 125}).with({{104, "10"}}),
    expected("post_wedm_19_profiles.cnc", job::profiles, {121}),
    expected("post_wedm_21_plain.cnc", job::plain),
    expected("post_wedm_21_links.cnc", job::links, {120, 122, 123, 124, 126, 127}),
    expected("post_wedm_21_links.rel", job::links, {120, 122, 123, 124, 126, 127}),
    expected("post_wedm_21_cone.cnc", job::cone, {122, 127}).with({{104, "10"}}),
    expected("post_wedm_21_cone_uv.cnc", job::cone, {125, 127}).with({{104, "10"}}),
    expected("post_wedm_21_profiles.cnc", job::profiles, {123, 126, 127}),
    expected("post_wedm_09_plain.cnc", job::plain),
    expected("post_wedm_09_links.cnc", job::links, {122, 123, 124, 126, 127, 132}),
    expected("post_wedm_09_links.rel", job::links, {122, 123, 124, 126, 127, 132}),
    expected("post_wedm_09_cone.cnc", job::cone, {120, 128, 130}).with({{104, "10"}}),
    expected("post_wedm_09_cone_uv.cnc", job::cone, {121, 129, 131}),
    expected("post_wedm_09_profiles.cnc", job::profiles, {122}),
    expected("post_wedm_22_plain.cnc", job::plain),
    expected("post_wedm_22_links.cnc", job::links, {120, 121, 122}),
    expected("post_wedm_22_cone.cnc", job::cone),
    expected("post_wedm_22_cone.rel", job::cone),
    expected("post_wedm_22_profiles.cnc", job::profiles),
};
INSTANTIATE_TEST_SUITE_P(plain_and_taper, whole_results, testing::ValuesIn(results));

const std::string cone = "operation text=Cone\nheights second=30\npass operation=taper taper=1.909152" + left;
const std::string quarter = "arc centre=10,4 start=-90 end=0 radius=4" + left +  //
                            "arc centre=10,4 start=-90 end=0 radius=3" + left;
const std::string wall = "line to=10,0" + left + "line from=0,1 to=10,1" + left;

INSTANTIATE_TEST_SUITE_P(
    plain_and_taper, wire_dialects,
    testing::ValuesIn(std::vector<tdialect_case>{
        {"a corner between the way in and an inclined arc",
         9,
         {},
         cone + "line from=10,5 to=10,0" + lead + "line from=10,5 to=10,1" + lead + quarter + "end\n",
         "Cone",
         367},
        {"none there",
         9,
         {},
         cone + "line to=10,0" + lead + "line to=10,1" + lead + quarter + "end\n",
         "G38\nG29 G1 X10. A0.\nG38 G3 X14. Y4. I10. J4. A-1.909\n"},
        {"a corner between an inclined arc and the way out",
         9,
         {},
         cone + wall + quarter + "line from=14,4 to=9,4" + lead + "line from=13,4 to=9,4" + lead + "end\n",
         "Cone",
         368},
        {"walls that twist",
         9,
         {},
         cone + "line to=10,0" + left + "line from=0,1 to=10,2" + left + "end\n",
         "Cone",
         400},
        {"a register with two values",
         9,
         {},
         plain + "line to=1,0 side=left register=5 offset=0.1\nend\n" +  //
             plain + "line from=1,0 to=2,0 side=left register=5 offset=0.2\nend\n",
         "Die D05",
         324},
        {"a flat arc becomes lines",
         9,
         {},
         plain + "arc centre=0,10000 start=270 end=270.1 radius=10000" + lead + "end\n",
         "G1 X8.727 Y0.004\nX17.453 Y0.015\nM2\n"},
        {"but not here",
         22,
         {},
         plain + "arc centre=0,10000 start=270 end=270.1 radius=10000" + lead + "end\n",
         "G3 X17.4533 Y0.0152 I0. J10000.\n"},
        {"M83 in its place", 22, {}, die + "auxiliary\n", "G40\nG1 Y0.\nM83\nM12\n"},
        {"an arc between equal heights",
         22,
         {},
         "operation text=Cone\nheights height=5 second=5\npass operation=taper" + left + quarter + "end\n",
         "Cone",
         330},
        {"the cutting way back has the feed of the pass",
         24,
         {},
         "reference at=0,0\n" + first_pass + "line to=5,0 feed=7\nend\ncut_links\nreturn\n",
         ":POS L XA5 YA0 F7\n:POS L XA0 YA0 F4\n"},
        {"a later phase has no clearance",
         32,
         {},
         "clearance value=0.05\n" + die + "phase\n" + die,
         "TOOL DEF 2 L0 R0.155\n"},
        {"line numbers are whole", 32, {{104, "9999"}}, die, "9999 STOP M01\n10000 TOOL DEF"},
        {"an independent program tells its compensation itself",
         33,
         {{121, "1"}},
         first_pass + "line to=5,0" + left + "end\n" + first_pass + "line from=5,0 to=0,0" + left + "end\n",
         "N1G92X5000Y0\nN2G01G43X0M20\n"}}));

TEST(plain_and_taper_machines, refuse_the_commands_that_their_control_lacks) {
  struct tcase {
    std::string_view machine;
    int auxiliary, clearance;
  };
  for (const tcase& c : {tcase{"post_wedm_19", 380, 462},
                         {"post_wedm_21", 380, 462},
                         {"post_wedm_28", 380, 462},
                         {"post_wedm_32", 380, 0},
                         {"post_wedm_33", 380, 462},
                         {"post_wedm_24", 378, 462},
                         {"post_wedm_27", 380, 0},
                         {"post_wedm_09", 0, 462},
                         {"post_wedm_22", 0, 462}}) {
    auto error_of = [&](const std::string& command) {
      return tpost_test{.machine = c.machine}.run("sequence machine=wire\n" + command + die).error;
    };
    EXPECT_EQ(error_of("auxiliary\n"), c.auxiliary) << c.machine;
    EXPECT_EQ(error_of("clearance value=0.1\n"), c.clearance) << c.machine;
  }
}

TEST(plain_and_taper_machines, begin_every_run_with_empty_registers) {
  for (std::string offset : {"0.15", "0.17"}) {
    std::string job =
        "sequence machine=wire\n" + plain + "line to=5,0 side=left register=3 offset=" + offset + "\nend\n";
    tpost_result made = tpost_test{.machine = "post_wedm_28"}.run(job);
    EXPECT_EQ(made.error, 0);
    EXPECT_NE(made.report.find("D03 = " + offset), std::string::npos);
  }
}

}  // namespace
}  // namespace kv
