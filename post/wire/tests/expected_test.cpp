#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const std::string expected = "post/wire/tests/expected/", cutting = "samples/wire.job",
                  profiles = "samples/wire_profiles.job";

INSTANTIATE_TEST_SUITE_P(
    wires, whole_results,
    testing::Values(
        twhole_result{expected + "post_wedm_17.cnc", "post_wedm_17", cutting},
        twhole_result{expected + "post_wedm_17.rel", "post_wedm_17", cutting},
        // A machine that threads by itself, conditions and offsets of its operator, the table above a support
        twhole_result{expected + "post_wedm_17_options.cnc",
                      "post_wedm_17",
                      cutting,
                      {{104, "10"}, {120, "1"}, {121, "1"}, {122, "1"}, {123, "1"}, {124, "1"}, {125, "1"}}},
        // Conditions by the number of the pass
        twhole_result{expected + "post_wedm_17_profiles.cnc", "post_wedm_17", profiles, {{123, "1"}}},
        twhole_result{expected + "post_wedm_17_profiles.rel", "post_wedm_17", profiles, {{123, "1"}}},
        // U and V as ways
        twhole_result{expected + "post_wedm_17_profiles_options.cnc",
                      "post_wedm_17",
                      profiles,
                      {{122, "1"}, {124, "1"}, {126, "1"}}},
        twhole_result{expected + "post_wedm_08.cnc", "post_wedm_08", cutting},
        twhole_result{expected + "post_wedm_08.rel", "post_wedm_08", cutting},
        // Messages, and all that the main cut can have
        twhole_result{expected + "post_wedm_08_options.cnc",
                      "post_wedm_08",
                      cutting,
                      {{104, "10"},
                       {123, "1"},
                       {125, "1"},
                       {128, "1"},
                       {129, "1"},
                       {130, "1"},
                       {131, "1"},
                       {140, "60"},
                       {145, "7"}}},
        // A machine that threads by itself, and a technology that marks a stretch behind the stop point
        twhole_result{expected + "post_wedm_08_profiles.cnc",
                      "post_wedm_08",
                      profiles,
                      {{122, "1"}, {124, "1"}, {126, "1"}, {127, "1"}}},
        twhole_result{expected + "post_wedm_06.cnc", "post_wedm_06", cutting},
        // The model AW, offsets where they are used
        twhole_result{expected + "post_wedm_06_options.cnc",
                      "post_wedm_06",
                      cutting,
                      {{104, "10"}, {120, "1"}, {121, "1"}, {123, "1"}, {132, "0"}, {133, "1"}}},
        // Offsets in front of each operation, tapers by the paths of both guides
        twhole_result{
            expected + "post_wedm_06_offsets_first.cnc", "post_wedm_06", cutting, {{121, "1"}, {124, "1"}, {125, "1"}}},
        // Offsets that the operator sets
        twhole_result{expected + "post_wedm_06_profiles.cnc", "post_wedm_06", profiles, {{122, "1"}, {125, "1"}}}));

}  // namespace
}  // namespace kv
