#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const texpected_files expected{"post/start_holes/tests/expected/"};
const std::string plain = "samples/wire_plain.job";
const std::string electrode = "post/contour/edm/tests/expected/electrode.job";
const std::string profiles = "samples/wire_profiles.job";

const twhole_result results[] = {
    expected("post_drill_01.cnc", plain),
    expected("post_drill_01_fields.cnc", electrode)
        .with({{110, "25.5"}, {111, "0.35"}, {112, "2"}, {113, "7.5"}, {116, "204"}, {117, "12000"}}),
    expected("post_drill_02.cnc", plain),
    expected("post_drill_02_engraving.cnc", plain, {121, 123}).with({{110, "2.5"}}),
    expected("post_drill_03.cnc", plain),
    expected("post_drill_03_blind.cnc", electrode, {121})
        .with({{110, "-22.25"}, {111, "31"}, {112, "-1.5"}, {113, "80"}}),
    expected("post_drill_04.cnc", plain),
    // The first contour starts askew
    expected("post_drill_04_names.cnc", profiles, {121}),
};
INSTANTIATE_TEST_SUITE_P(start_holes, whole_results, testing::ValuesIn(results));

}  // namespace
}  // namespace kv
