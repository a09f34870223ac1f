#include "shell/milling/cycles/cycle_plan.hpp"
#include "shell/milling/tests/scripts.hpp"

namespace kv::milling_scripts {
namespace {

TEST(cycle_plan, needs_each_size_once_and_a_core_before_its_thread) {
  const tcycle_plan plan{.steps = {{.cycle = cfx_furar, .diameter = 5}},
                         .holes = {{.cycle = cfx_mandrilar, .diameter = 20},
                                   {.cycle = cfx_roscar, .diameter = 6, .pitch = 1, .core_diameter = 5},
                                   {.cycle = cfx_roscar, .diameter = 8, .pitch = 1.25, .core_diameter = 6.75},
                                   {.cycle = cfx_furar, .diameter = 9, .through = true},
                                   {.cycle = cfx_furar, .diameter = 9}}};
  std::vector<float> diameters;
  for (const thole_def& need : open_needs(plan)) diameters.push_back(need.diameter);
  EXPECT_EQ(diameters, (std::vector<float>{9, 6, 6.75, 8, 20}));
}

TEST(cycle_plan, exceptions_stay_with_their_steps) {
  tcycle_plan plan{.steps = {{}, {}, {}}, .holes = {{.excluded_steps = 0b100}}};
  plan.exchange(2, 1);
  EXPECT_EQ(plan.holes[0].excluded_steps, 0b010u);
  plan.insert(0, {});
  plan.remove(3);
  EXPECT_EQ(plan.holes[0].excluded_steps, 0b100u);
}

const std::string ordered =
    circle("0,0", "4") + circle("30,0", "4") +
    "command 161;command 2029;press 6;click 4 0;answer OTIMIZA_PTS 102=1;command 165;command 3010;";

TEST(fixed_cycle, steps_are_added_moved_renumbered_and_removed) {
  EXPECT_EQ(after(ordered,
                  "press 1;press 121;set 101=A 105=3;press 121;set 101=B;press 121;set 117=1 111=1 168=1.5 101=C;"
                  "press 122;press 125;press 128;answer FRECFXREN 101=98,1;set 102=3;read 103 168;"
                  "set 116=1 154=0 102=1;set 154=1;press 123;press 1;entries 102;press 2"),
            steps("dialog FRECFXREN;read 103 \"99,3\";read 168 \"1.500\";error 468;"
                  "question \"Attention\" \"Remove the selected items?\";entry 1 \"C\";entry 2 \"A\" selected"));
}

TEST(fixed_cycle, steps_stay_after_a_failed_check_and_go_with_shift) {
  const std::string shown = after(ordered,
                                  "set 101=A;press 121;press 1;press 7;objects;echo again;command 3010;entries 102;"
                                  "press 1;press 6;objects;echo off;command 3010 shift;press 6;objects");
  EXPECT_THAT(shown, testing::ContainsRegex("tt_ordc.*again.*entry 1 \"A\".*tt_cfxu.*off"));
  EXPECT_THAT(shown.substr(shown.rfind("off\n")), AllOf(HasSubstr("tt_ordc"), Not(HasSubstr("Dados"))));
}

}  // namespace
}  // namespace kv::milling_scripts
