// The sample job on the ISO machines that have variables or cycles of their own.
#include "post/tests/support/whole_results.hpp"

#include <initializer_list>

namespace kv {
namespace {

twhole_result sample(std::string_view machine, const std::string& variant = "",
                     std::initializer_list<int> checked = {}) {
  twhole_result result{"post/mill/tests/expected/own_dialects/" + std::string(machine) + variant + ".cnc", machine,
                       "samples/milling.job"};
  for (int id : checked) result.controls[id] = "1";
  return result;
}

INSTANTIATE_TEST_SUITE_P(
    own_dialects, whole_results,
    testing::Values(sample("post_mill_07"),
                    sample("post_mill_07", "_options", {115, 120, 121, 122, 124, 125, 127, 130, 131, 132, 133, 134}),
                    sample("post_mill_07", "_loops", {123, 134}), sample("post_mill_07", "_8025", {123, 128}),
                    sample("post_mill_18"), sample("post_mill_18", "_options", {120, 121, 122, 123, 124}),
                    sample("post_mill_18", "_axes", {116, 124}), sample("post_mill_22"),
                    sample("post_mill_22", "_options", {120, 121, 122, 123, 124, 125}), sample("post_mill_26"),
                    sample("post_mill_26", "_options", {120, 121, 122}), sample("post_mill_28"),
                    sample("post_mill_28", "_options", {120, 121, 122, 123}), sample("post_mill_30"),
                    sample("post_mill_30", "_options", {120, 121, 122, 123}), sample("post_mill_34"),
                    sample("post_mill_34", "_options", {120, 121, 122, 123, 124, 125})));

// Its first line tells the day of the run.
TEST(post_mill_23, writes_the_sample_job) {
  for (const twhole_result& c : {sample("post_mill_23"), sample("post_mill_23", "_options", {120, 121})}) {
    tpost_result result = tpost_test{c.machine, c.controls}.run(std::string_view(bytes_of(source_file(c.job))));
    ASSERT_EQ(result.error, 0);
    std::string expected = bytes_of(source_file(c.file));
    std::string_view day = "DD.MM.YY";
    EXPECT_EQ(result.program.replace(expected.find(day), day.size(), day), expected) << c.file;
  }
}

}  // namespace
}  // namespace kv
