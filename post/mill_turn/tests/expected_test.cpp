// Whole programs of the lathes with driven tools.
#include "post/tests/support/post_program.hpp"
#include "post/tests/support/whole_results.hpp"

#include <initializer_list>

namespace kv {
namespace {

const std::string folder = "post/mill_turn/tests/expected/", sample = "samples/milling.job",
                  around = folder + "around.job", variants = "post/mill/tests/expected/fanuc/variants.job";

twhole_result whole(std::string_view machine, const std::string& ending, const std::string& job,
                    std::initializer_list<int> checked) {
  twhole_result result{folder + std::string(machine) + ending, machine, job};
  for (int id : checked) result.controls[id] = "1";
  return result;
}

// With C as the letter of the angle.
twhole_result on_radius_20(twhole_result result) {
  result.controls[108] = "20";
  result.controls[107] = "3";
  return result;
}

const twhole_result programs[] = {
    whole("post_lathe_01", "_face.cnc", sample, {125}),
    whole("post_lathe_01", "_romi.cnc", sample, {120, 121, 123, 125, 127, 131}),
    on_radius_20(whole("post_lathe_01", "_romi_2.cnc", around, {110, 111, 122, 123, 128, 130})),
    on_radius_20(whole("post_lathe_01", "_face_radius.cnc", around, {125})),
    whole("post_lathe_01", "_variants.cnc", variants, {123}),
    whole("post_lathe_03", "_face.cnc", sample, {125}),
    whole("post_lathe_03", "_options.cnc", sample, {120, 121, 122, 123, 125, 126}),
    on_radius_20(whole("post_lathe_03", "_around.cnc", around, {110, 123})),
    whole("post_lathe_03", "_variants.cnc", variants, {}),
    whole("post_lathe_05", "_face.cnc", sample, {125}),
    whole("post_lathe_05", "_options.cnc", around, {120, 121, 122, 123, 125, 126}),
    on_radius_20(whole("post_lathe_05", "_around.cnc", around, {110, 111})),
    whole("post_lathe_05", "_variants.cnc", variants, {123}),
    whole("post_lathe_07", "_axial.cnc", sample, {}),
    whole("post_lathe_07", "_vertical.cnc", sample, {120, 121, 122, 123, 124}),
    on_radius_20(whole("post_lathe_07", "_around.cnc", around, {106, 109, 110, 111, 122, 124})),
    whole("post_lathe_07", "_variants.cnc", variants, {122}),
    whole("post_lathe_01", ".rel", sample, {125}),
};
INSTANTIATE_TEST_SUITE_P(driven_tools, whole_results, testing::ValuesIn(programs));

TEST(a_vertical_tool, never_goes_to_the_spindle_axis_for_a_wrapped_x) {
  const tpost_test test{"post_lathe_07", {{105, "1"}, {108, "20"}, {109, "1"}, {122, "1"}}};
  const tpost_result result = test.run(bytes_of(source_file(around)));
  EXPECT_EQ(result.error, 0);
  EXPECT_NE(result.program.find("G00 Z0. Y"), std::string::npos) << result.program;
  EXPECT_EQ(result.program.find("X0. Y"), std::string::npos);
}

}  // namespace
}  // namespace kv
