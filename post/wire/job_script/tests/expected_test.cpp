#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const texpected_files expected{"post/wire/job_script/tests/expected/"};
const std::string plain = "samples/wire_plain.job";
const std::string works = expected.folder + "works.job";
const std::string taper = "post/wire/increments/tests/expected/taper.job";
const std::string profiles = "samples/wire_profiles.job";
const std::string ini = "resources/starter/pos/post_wedm_50.ini";

const twhole_result results[] = {
    expected("post_wedm_01.cnc", plain).with_ini(ini),
    expected("post_wedm_01.rel", plain).with_ini(ini),
    // Collars, copper, a fixed inner radius and sharp edges
    expected("post_wedm_01_works.cnc", works, {120, 125, 127}).with({{111, "2"}, {113, "0.4"}}).with_ini(ini),
    expected("post_wedm_01_taper.cnc", taper).with_ini(ini),
    // The other model and wire in a higher part, and all other options
    expected("post_wedm_01_profiles.cnc", profiles, {121, 122, 124, 128, 129})
        .with({{110, "60"}, {111, "3"}, {112, "2"}, {114, "0.25"}, {115, "2"}})
        .with_ini(ini),
};
INSTANTIATE_TEST_SUITE_P(job_script, whole_results, testing::ValuesIn(results));

}  // namespace
}  // namespace kv
