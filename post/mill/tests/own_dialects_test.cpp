// The sample job on the ISO machines that have variables or cycles of their own.
#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const texpected_files expected{"post/mill/tests/expected/own_dialects/"};
const std::string sample = "samples/milling.job";

const twhole_result results[] = {
    expected("post_mill_07.cnc", sample),
    expected("post_mill_07_options.cnc", sample, {115, 120, 121, 122, 124, 125, 127, 130, 131, 132, 133, 134}),
    expected("post_mill_07_loops.cnc", sample, {123, 134}),
    expected("post_mill_07_8025.cnc", sample, {123, 128}),
    expected("post_mill_18.cnc", sample),
    expected("post_mill_18_options.cnc", sample, {120, 121, 122, 123, 124}),
    expected("post_mill_18_axes.cnc", sample, {116, 124}),
    expected("post_mill_22.cnc", sample),
    expected("post_mill_22_options.cnc", sample, {120, 121, 122, 123, 124, 125}),
    expected("post_mill_26.cnc", sample),
    expected("post_mill_26_options.cnc", sample, {120, 121, 122}),
    expected("post_mill_28.cnc", sample),
    expected("post_mill_28_options.cnc", sample, {120, 121, 122, 123}),
    expected("post_mill_30.cnc", sample),
    expected("post_mill_30_options.cnc", sample, {120, 121, 122, 123}),
    expected("post_mill_34.cnc", sample),
    expected("post_mill_34_options.cnc", sample, {120, 121, 122, 123, 124, 125}),
    expected("post_mill_23.cnc", sample),
    expected("post_mill_23_options.cnc", sample, {120, 121}),
};
INSTANTIATE_TEST_SUITE_P(own_dialects, whole_results, testing::ValuesIn(results));

}  // namespace
}  // namespace kv
