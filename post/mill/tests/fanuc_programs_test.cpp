// Whole programs of the machines in fanuc/: the sample job, and a job with what the sample lacks.
#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const texpected_files expected{"post/mill/tests/expected/fanuc/"};
const std::string sample = "samples/milling.job", variants = expected.folder + "variants.job";

const twhole_result programs[] = {
    expected("post_mill_03.cnc", sample),
    expected("post_mill_03_options.cnc", sample, {120, 121, 123, 124, 125, 126, 127, 128, 129, 130, 131, 132}),
    expected("post_mill_03_manual.cnc", sample, {122, 123, 128}),
    expected("post_mill_03_variants.cnc", variants, {123, 125, 126, 132, 133}),
    expected("post_mill_05.cnc", sample),
    expected("post_mill_05_options.cnc", sample, {120, 121, 122, 123, 124}),
    expected("post_mill_05_variants.cnc", variants, {123}),
    expected("post_mill_08.cnc", sample),
    expected("post_mill_08_options.cnc", sample, {120, 121, 122, 123, 124, 125, 126, 130, 131}),
    expected("post_mill_08_xz.cnc", sample, {124, 128}),
    expected("post_mill_08_yz.cnc", sample, {121, 129}),
    expected("post_mill_08_variants.cnc", variants, {124}),
    expected("post_mill_09.cnc", sample),
    expected("post_mill_09_options.cnc", sample, {120, 121, 122, 123, 124, 125, 126, 127, 128}),
    expected("post_mill_09_variants.cnc", variants, {122, 125, 126}),
    expected("post_mill_11.cnc", sample),
    expected("post_mill_11_options.cnc", sample, {120, 121, 122, 123, 124, 125}),
    expected("post_mill_11_variants.cnc", variants, {124}),
    expected("post_mill_15.cnc", sample),
    expected("post_mill_15_options.cnc", sample, {120, 121, 122, 123, 124, 125, 126, 127}),
    expected("post_mill_15_variants.cnc", variants, {123, 126}),
    expected("post_mill_19.cnc", sample),
    expected("post_mill_19_options.cnc", sample, {120, 121, 122, 123, 124, 125}),
    expected("post_mill_19_axes.cnc", sample, {117, 124}),
    expected("post_mill_19_variants.cnc", variants, {124}),
    expected("post_mill_20.cnc", sample),
    expected("post_mill_20_options.cnc", sample, {120, 121, 122, 123}),
    expected("post_mill_20_variants.cnc", variants),
    expected("post_mill_25.cnc", sample),
    expected("post_mill_25_options.cnc", sample, {120, 121, 122, 123, 124, 125, 126, 127}),
    expected("post_mill_25_variants.cnc", variants, {124, 127}),
    expected("post_mill_29.cnc", sample),
    expected("post_mill_29_options.cnc", sample, {120, 121, 122, 123, 124, 125}),
    expected("post_mill_29_variants.cnc", variants, {125}),
    expected("post_mill_31.cnc", sample),
    expected("post_mill_31_options.cnc", sample, {120, 121, 122, 124, 125}),
    expected("post_mill_31_variants.cnc", variants, {125}),
    expected("post_mill_32.cnc", sample),
    expected("post_mill_32_options.cnc", sample, {120, 121, 122}),
    expected("post_mill_32_variants.cnc", variants, {122}),
};
INSTANTIATE_TEST_SUITE_P(fanuc, whole_results, testing::ValuesIn(programs));

// A positioning stands under G90: its angle counts from zero, wherever the table was. 5 mm on a radius of 20 are 14.324
// degrees.
TEST(post_mill_15, positions_at_absolute_angles_between_increments) {
  tpost_test test{"post_mill_15", {{106, "1"}, {108, "20"}, {109, "1"}, {111, "1"}}};
  tpost_result result = test.run(std::string_view(bytes_of(source_file("post/mill/tests/expected/cylinder.job"))));
  ASSERT_EQ(result.error, 0);
  std::string program = readable(result.program);
  for (std::string_view blocks : {"( CAVIDADE )\nX30. Y0. A0. M08\n", "X150. Y0. A286.479\nM00\nT03",
                                  "X20. Y0. A14.324 M09\nG43 H02 D02 G00 Z50.\nX20. Y0. A14.324\n",
                                  "( FUROS )\nX0. Y0. A57.296 M09\n", "X150. Y0. A286.479\nM30\n"})
    EXPECT_NE(program.find(blocks), std::string::npos) << blocks;
}

}  // namespace
}  // namespace kv
