#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const texpected_files expected{"post/mill/tests/expected/"};
const std::string milling = "samples/milling.job", cylinder = expected.folder + "cylinder.job";

const twhole_result results[] = {
    expected("post_mill_04.cnc", milling),
    expected("post_mill_04.rel", milling),
    expected("post_mill_04_loops.cnc", milling, {121, 122, 123, 124}).with({{119, "3"}}),
    expected("post_mill_04_axes.cnc", milling, {117, 120, 123}),
    expected("post_mill_12.cnc", milling),
    expected("post_mill_12.rel", milling),
    expected("post_mill_12_options.cnc", milling, {120, 121, 122, 123}),
    expected("post_mill_24.cnc", milling),
    expected("post_mill_24_options.cnc", milling, {120, 121, 122, 123, 124}),
    // X wrapped, in increments
    expected("post_mill_04_cylinder.cnc", cylinder, {109, 111}).with({{108, "20"}}),
    // Y wrapped on B, which turns the other way, in increments
    expected("post_mill_12_cylinder.cnc", cylinder, {106, 109, 110, 111}).with({{107, "2"}, {108, "20"}}),
    // Y wrapped on C, which turns the other way
    expected("post_mill_24_cylinder.cnc", cylinder, {106, 109, 110, 124}).with({{107, "3"}, {108, "20"}}),
    expected("post_mill_24_cylinder.rel", cylinder, {106, 109, 110, 124}).with({{107, "3"}, {108, "20"}}),
};
INSTANTIATE_TEST_SUITE_P(mills, whole_results, testing::ValuesIn(results));

}  // namespace
}  // namespace kv
