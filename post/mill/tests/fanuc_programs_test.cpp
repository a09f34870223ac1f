// Whole programs of the machines in fanuc/: the sample job, and a job with what the sample lacks.
#include "post/tests/support/whole_results.hpp"

#include <initializer_list>

namespace kv {
namespace {

const std::string folder = "post/mill/tests/expected/fanuc/";

twhole_result sample(std::string_view machine, const std::string& suffix = "",
                     std::initializer_list<int> checked = {}) {
  twhole_result result{folder + std::string(machine) + suffix + ".cnc", machine, "samples/milling.job"};
  for (int id : checked) result.controls[id] = "1";
  return result;
}

twhole_result variants(std::string_view machine, std::initializer_list<int> checked) {
  twhole_result result = sample(machine, "_variants", checked);
  result.job = folder + "variants.job";
  return result;
}

const twhole_result programs[] = {
    sample("post_mill_03"),
    sample("post_mill_03", "_options", {120, 121, 123, 124, 125, 126, 127, 128, 129, 130, 131, 132}),
    sample("post_mill_03", "_manual", {122, 123, 128}),
    variants("post_mill_03", {123, 125, 126, 132, 133}),
    sample("post_mill_05"),
    sample("post_mill_05", "_options", {120, 121, 122, 123, 124}),
    variants("post_mill_05", {123}),
    sample("post_mill_08"),
    sample("post_mill_08", "_options", {120, 121, 122, 123, 124, 125, 126, 130, 131}),
    sample("post_mill_08", "_xz", {124, 128}),
    sample("post_mill_08", "_yz", {121, 129}),
    variants("post_mill_08", {124}),
    sample("post_mill_09"),
    sample("post_mill_09", "_options", {120, 121, 122, 123, 124, 125, 126, 127, 128}),
    variants("post_mill_09", {122, 125, 126}),
    sample("post_mill_11"),
    sample("post_mill_11", "_options", {120, 121, 122, 123, 124, 125}),
    variants("post_mill_11", {124}),
    sample("post_mill_15"),
    sample("post_mill_15", "_options", {120, 121, 122, 123, 124, 125, 126, 127}),
    variants("post_mill_15", {123, 126}),
    sample("post_mill_19"),
    sample("post_mill_19", "_options", {120, 121, 122, 123, 124, 125}),
    sample("post_mill_19", "_axes", {117, 124}),
    variants("post_mill_19", {124}),
    sample("post_mill_20"),
    sample("post_mill_20", "_options", {120, 121, 122, 123}),
    variants("post_mill_20", {}),
    sample("post_mill_25"),
    sample("post_mill_25", "_options", {120, 121, 122, 123, 124, 125, 126, 127}),
    variants("post_mill_25", {124, 127}),
    sample("post_mill_29"),
    sample("post_mill_29", "_options", {120, 121, 122, 123, 124, 125}),
    variants("post_mill_29", {125}),
    sample("post_mill_31"),
    sample("post_mill_31", "_options", {120, 121, 122, 124, 125}),
    variants("post_mill_31", {125}),
    sample("post_mill_32"),
    sample("post_mill_32", "_options", {120, 121, 122}),
    variants("post_mill_32", {122}),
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
