#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const std::string expected = "post/wire/job_script/tests/expected/";
const std::string plain = "samples/wire_plain.job";
const std::string works = expected + "works.job";
const std::string taper = "post/wire/increments/tests/expected/taper.job";
const std::string profiles = "samples/wire_profiles.job";
const std::string ini = "resources/starter/pos/post_wedm_50.ini";

INSTANTIATE_TEST_SUITE_P(job_script, whole_results,
                         testing::Values(twhole_result{expected + "post_wedm_01.cnc", "post_wedm_01", plain, {}, ini},
                                         twhole_result{expected + "post_wedm_01.rel", "post_wedm_01", plain, {}, ini},
                                         // Collars, copper, a fixed inner radius and sharp edges
                                         twhole_result{expected + "post_wedm_01_works.cnc",
                                                       "post_wedm_01",
                                                       works,
                                                       {{111, "2"}, {113, "0.4"}, {120, "1"}, {125, "1"}, {127, "1"}},
                                                       ini},
                                         twhole_result{
                                             expected + "post_wedm_01_taper.cnc", "post_wedm_01", taper, {}, ini},
                                         // The other model and wire in a higher part, and all other options
                                         twhole_result{expected + "post_wedm_01_profiles.cnc",
                                                       "post_wedm_01",
                                                       profiles,
                                                       {{110, "60"},
                                                        {111, "3"},
                                                        {112, "2"},
                                                        {114, "0.25"},
                                                        {115, "2"},
                                                        {121, "1"},
                                                        {122, "1"},
                                                        {124, "1"},
                                                        {128, "1"},
                                                        {129, "1"}},
                                                       ini}));

}  // namespace
}  // namespace kv
