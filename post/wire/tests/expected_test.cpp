#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const texpected_files expected{"post/wire/tests/expected/"};
const std::string cutting = "samples/wire.job", profiles = "samples/wire_profiles.job";

const twhole_result results[] = {
    expected("post_wedm_17.cnc", cutting),
    expected("post_wedm_17.rel", cutting),
    // A machine that threads by itself, conditions and offsets of its operator, the table above a support
    expected("post_wedm_17_options.cnc", cutting, {120, 121, 122, 123, 124, 125}).with({{104, "10"}}),
    // Conditions by the number of the pass
    expected("post_wedm_17_profiles.cnc", profiles, {123}),
    expected("post_wedm_17_profiles.rel", profiles, {123}),
    // U and V as ways
    expected("post_wedm_17_profiles_options.cnc", profiles, {122, 124, 126}),
    expected("post_wedm_08.cnc", cutting),
    expected("post_wedm_08.rel", cutting),
    // Messages, and all that the main cut can have
    expected("post_wedm_08_options.cnc", cutting, {123, 125, 128, 129, 130, 131})
        .with({{104, "10"}, {140, "60"}, {145, "7"}}),
    // A machine that threads by itself, and a technology that marks a stretch behind the stop point
    expected("post_wedm_08_profiles.cnc", profiles, {122, 124, 126, 127}),
    expected("post_wedm_06.cnc", cutting),
    // The model AW, offsets where they are used
    expected("post_wedm_06_options.cnc", cutting, {120, 121, 123, 133}).with({{104, "10"}, {132, "0"}}),
    // Offsets in front of each operation, tapers by the paths of both guides
    expected("post_wedm_06_offsets_first.cnc", cutting, {121, 124, 125}),
    // Offsets that the operator sets
    expected("post_wedm_06_profiles.cnc", profiles, {122, 125}),
};
INSTANTIATE_TEST_SUITE_P(wires, whole_results, testing::ValuesIn(results));

}  // namespace
}  // namespace kv
