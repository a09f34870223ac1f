// Whole programs of the lathes with driven tools.
#include "post/tests/support/post_program.hpp"
#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const texpected_files expected{"post/mill_turn/tests/expected/"};
const std::string sample = "samples/milling.job", around = expected.folder + "around.job",
                  variants = "post/mill/tests/expected/fanuc/variants.job";

// With C as the letter of the angle.
const tcontrol_values on_radius_20{{107, "3"}, {108, "20"}};

const twhole_result programs[] = {
    expected("post_lathe_01_face.cnc", sample, {125}),
    expected("post_lathe_01_romi.cnc", sample, {120, 121, 123, 125, 127, 131}),
    expected("post_lathe_01_romi_2.cnc", around, {110, 111, 122, 123, 128, 130}).with(on_radius_20),
    expected("post_lathe_01_face_radius.cnc", around, {125}).with(on_radius_20),
    expected("post_lathe_01_variants.cnc", variants, {123}),
    expected("post_lathe_03_face.cnc", sample, {125}),
    expected("post_lathe_03_options.cnc", sample, {120, 121, 122, 123, 125, 126}),
    expected("post_lathe_03_around.cnc", around, {110, 123}).with(on_radius_20),
    expected("post_lathe_03_variants.cnc", variants),
    expected("post_lathe_05_face.cnc", sample, {125}),
    expected("post_lathe_05_options.cnc", around, {120, 121, 122, 123, 125, 126}),
    expected("post_lathe_05_around.cnc", around, {110, 111}).with(on_radius_20),
    expected("post_lathe_05_variants.cnc", variants, {123}),
    expected("post_lathe_07_axial.cnc", sample),
    expected("post_lathe_07_vertical.cnc", sample, {120, 121, 122, 123, 124}),
    expected("post_lathe_07_around.cnc", around, {106, 109, 110, 111, 122, 124}).with(on_radius_20),
    expected("post_lathe_07_variants.cnc", variants, {122}),
    expected("post_lathe_01.rel", sample, {125}),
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
