#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const std::string expected = "post/contour/edm/tests/expected/";
const std::string plain = "samples/wire_plain.job";
const std::string links = "post/wire/increments/tests/expected/links.job";
const std::string electrode = expected + "electrode.job";

INSTANTIATE_TEST_SUITE_P(
    edm_contours, whole_results,
    testing::Values(
        twhole_result{expected + "post_wedm_34.cnc", "post_wedm_34", plain},
        twhole_result{expected + "post_wedm_34.rel", "post_wedm_34", plain},
        twhole_result{expected + "post_wedm_34_links.cnc", "post_wedm_34", links},
        twhole_result{expected + "post_wedm_35.cnc", "post_wedm_35", plain},
        twhole_result{expected + "post_wedm_35.rel", "post_wedm_35", plain},
        twhole_result{expected + "post_wedm_35_links.cnc", "post_wedm_35", links},
        // Points
        twhole_result{expected + "post_edm_01.cnc", "post_edm_01", plain, {{110, "2.5"}}},
        twhole_result{expected + "post_edm_01_points.cnc", "post_edm_01", electrode, {{110, "2.5"}, {122, "1"}}},
        twhole_result{expected + "post_edm_01_profiles.cnc", "post_edm_01", plain, {{110, "2.5"}, {120, "1"}}},
        twhole_result{expected + "post_edm_01_profiles.rel", "post_edm_01", plain, {{110, "2.5"}, {120, "1"}}},
        // With offset values and conditions
        twhole_result{expected + "post_edm_01_options.cnc",
                      "post_edm_01",
                      electrode,
                      {{110, "2.5"}, {120, "1"}, {121, "1"}, {122, "1"}}},
        twhole_result{expected + "post_edm_02.cnc", "post_edm_02", plain, {{110, "12.5"}}},
        twhole_result{expected + "post_edm_02.rel", "post_edm_02", plain, {{110, "12.5"}}},
        twhole_result{expected + "post_edm_02_tangential.cnc", "post_edm_02", electrode, {{121, "1"}}}));

}  // namespace
}  // namespace kv
