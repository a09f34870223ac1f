#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const texpected_files expected{"post/contour/edm/tests/expected/"};
const std::string plain = "samples/wire_plain.job";
const std::string links = "post/wire/increments/tests/expected/links.job";
const std::string electrode = expected.folder + "electrode.job";

const twhole_result results[] = {
    expected("post_wedm_34.cnc", plain),
    expected("post_wedm_34.rel", plain),
    expected("post_wedm_34_links.cnc", links),
    expected("post_wedm_35.cnc", plain),
    expected("post_wedm_35.rel", plain),
    expected("post_wedm_35_links.cnc", links),
    // Points
    expected("post_edm_01.cnc", plain).with({{110, "2.5"}}),
    expected("post_edm_01_points.cnc", electrode, {122}).with({{110, "2.5"}}),
    expected("post_edm_01_profiles.cnc", plain, {120}).with({{110, "2.5"}}),
    expected("post_edm_01_profiles.rel", plain, {120}).with({{110, "2.5"}}),
    // With offset values and conditions
    expected("post_edm_01_options.cnc", electrode, {120, 121, 122}).with({{110, "2.5"}}),
    expected("post_edm_02.cnc", plain).with({{110, "12.5"}}),
    expected("post_edm_02.rel", plain).with({{110, "12.5"}}),
    expected("post_edm_02_tangential.cnc", electrode, {121}),
};
INSTANTIATE_TEST_SUITE_P(edm_contours, whole_results, testing::ValuesIn(results));

}  // namespace
}  // namespace kv
