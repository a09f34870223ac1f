#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const std::string expected = "post/start_holes/tests/expected/";
const std::string plain = "samples/wire_plain.job";
const std::string electrode = "post/contour/edm/tests/expected/electrode.job";
const std::string profiles = "samples/wire_profiles.job";

INSTANTIATE_TEST_SUITE_P(
    start_holes, whole_results,
    testing::Values(
        twhole_result{expected + "post_drill_01.cnc", "post_drill_01", plain},
        twhole_result{expected + "post_drill_01_fields.cnc",
                      "post_drill_01",
                      electrode,
                      {{110, "25.5"}, {111, "0.35"}, {112, "2"}, {113, "7.5"}, {116, "204"}, {117, "12000"}}},
        twhole_result{expected + "post_drill_02.cnc", "post_drill_02", plain},
        twhole_result{
            expected + "post_drill_02_engraving.cnc", "post_drill_02", plain, {{110, "2.5"}, {121, "1"}, {123, "1"}}},
        twhole_result{expected + "post_drill_03.cnc", "post_drill_03", plain},
        twhole_result{expected + "post_drill_03_blind.cnc",
                      "post_drill_03",
                      electrode,
                      {{110, "-22.25"}, {111, "31"}, {112, "-1.5"}, {113, "80"}, {121, "1"}}},
        twhole_result{expected + "post_drill_04.cnc", "post_drill_04", plain},
        // The first contour starts askew
        twhole_result{expected + "post_drill_04_names.cnc", "post_drill_04", profiles, {{121, "1"}}}));

}  // namespace
}  // namespace kv
