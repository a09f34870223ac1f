#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const texpected_files expected{"post/wire/increments/tests/expected/"};
const std::string plain = "samples/wire_plain.job";
const std::string links = expected.folder + "links.job";
const std::string taper = expected.folder + "taper.job";
const std::string askew = expected.folder + "askew.job";
const std::string electrode = "post/contour/edm/tests/expected/electrode.job";

const twhole_result results[] = {
    expected("post_wedm_02.cnc", plain),
    expected("post_wedm_02.rel", plain),
    // Tec-Cut, P = D, home behind the pocket
    expected("post_wedm_02_tec_cut.cnc", links, {121, 122, 126}),
    // The small control, and its independent programs
    expected("post_wedm_02_small.cnc", links, {120}),
    expected("post_wedm_02_independent.cnc", links, {120, 123, 126}),
    // Above a support; no corner is found
    expected("post_wedm_02_taper.cnc", taper, {124}).with({{104, "10"}}),
    expected("post_wedm_02_taper.rel", taper, {124}).with({{104, "10"}}),
    // Articulated guides
    expected("post_wedm_02_profiles.cnc", askew, {125}),
    // Inches
    expected("post_wedm_23.cnc", plain),
    expected("post_wedm_23.rel", plain),
    expected("post_wedm_23_links.cnc", links, {120}),
    expected("post_wedm_23_taper.cnc", taper, {120, 121}).with({{104, "90"}, {105, "0.02"}}),
    expected("post_wedm_23_taper.rel", taper, {120, 121}).with({{104, "90"}, {105, "0.02"}}),
    expected("post_wedm_29.cnc", plain, {120}),
    expected("post_wedm_29.rel", plain, {120}),
    // The scales 1:2, 1:4 and 1:8
    expected("post_wedm_29_links.cnc", links, {141}),
    expected("post_wedm_29_independent.cnc", links, {121, 142}),
    expected("post_wedm_29_eighth.cnc", electrode, {143}),
};
INSTANTIATE_TEST_SUITE_P(increments, whole_results, testing::ValuesIn(results));

}  // namespace
}  // namespace kv
