#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const std::string expected = "post/wire/increments/tests/expected/";
const std::string plain = "samples/wire_plain.job";
const std::string links = expected + "links.job";
const std::string taper = expected + "taper.job";
const std::string askew = expected + "askew.job";
const std::string electrode = "post/contour/edm/tests/expected/electrode.job";

INSTANTIATE_TEST_SUITE_P(
    increments, whole_results,
    testing::Values(
        twhole_result{expected + "post_wedm_02.cnc", "post_wedm_02", plain},
        twhole_result{expected + "post_wedm_02.rel", "post_wedm_02", plain},
        // Tec-Cut, P = D, home behind the pocket
        twhole_result{
            expected + "post_wedm_02_tec_cut.cnc", "post_wedm_02", links, {{121, "1"}, {122, "1"}, {126, "1"}}},
        // The small control, and its independent programs
        twhole_result{expected + "post_wedm_02_small.cnc", "post_wedm_02", links, {{120, "1"}}},
        twhole_result{
            expected + "post_wedm_02_independent.cnc", "post_wedm_02", links, {{120, "1"}, {123, "1"}, {126, "1"}}},
        // Above a support; no corner is found
        twhole_result{expected + "post_wedm_02_taper.cnc", "post_wedm_02", taper, {{104, "10"}, {124, "1"}}},
        twhole_result{expected + "post_wedm_02_taper.rel", "post_wedm_02", taper, {{104, "10"}, {124, "1"}}},
        // Articulated guides
        twhole_result{expected + "post_wedm_02_profiles.cnc", "post_wedm_02", askew, {{125, "1"}}},
        // Inches
        twhole_result{expected + "post_wedm_23.cnc", "post_wedm_23", plain},
        twhole_result{expected + "post_wedm_23.rel", "post_wedm_23", plain},
        twhole_result{expected + "post_wedm_23_links.cnc", "post_wedm_23", links, {{120, "1"}}},
        twhole_result{expected + "post_wedm_23_taper.cnc",
                      "post_wedm_23",
                      taper,
                      {{104, "90"}, {105, "0.02"}, {120, "1"}, {121, "1"}}},
        twhole_result{expected + "post_wedm_23_taper.rel",
                      "post_wedm_23",
                      taper,
                      {{104, "90"}, {105, "0.02"}, {120, "1"}, {121, "1"}}},
        twhole_result{expected + "post_wedm_29.cnc", "post_wedm_29", plain, {{120, "1"}}},
        twhole_result{expected + "post_wedm_29.rel", "post_wedm_29", plain, {{120, "1"}}},
        // The scales 1:2, 1:4 and 1:8
        twhole_result{expected + "post_wedm_29_links.cnc", "post_wedm_29", links, {{141, "1"}}},
        twhole_result{expected + "post_wedm_29_independent.cnc", "post_wedm_29", links, {{121, "1"}, {142, "1"}}},
        twhole_result{expected + "post_wedm_29_eighth.cnc", "post_wedm_29", electrode, {{143, "1"}}}));

}  // namespace
}  // namespace kv
