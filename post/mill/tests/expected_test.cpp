#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const std::string expected = "post/mill/tests/expected/", milling = "samples/milling.job",
                  cylinder = expected + "cylinder.job";

INSTANTIATE_TEST_SUITE_P(
    mills, whole_results,
    testing::Values(
        twhole_result{expected + "post_mill_04.cnc", "post_mill_04", milling},
        twhole_result{expected + "post_mill_04.rel", "post_mill_04", milling},
        twhole_result{expected + "post_mill_04_loops.cnc",
                      "post_mill_04",
                      milling,
                      {{119, "3"}, {121, "1"}, {122, "1"}, {123, "1"}, {124, "1"}}},
        twhole_result{
            expected + "post_mill_04_axes.cnc", "post_mill_04", milling, {{117, "1"}, {120, "1"}, {123, "1"}}},
        twhole_result{expected + "post_mill_12.cnc", "post_mill_12", milling},
        twhole_result{expected + "post_mill_12.rel", "post_mill_12", milling},
        twhole_result{expected + "post_mill_12_options.cnc",
                      "post_mill_12",
                      milling,
                      {{120, "1"}, {121, "1"}, {122, "1"}, {123, "1"}}},
        twhole_result{expected + "post_mill_24.cnc", "post_mill_24", milling},
        twhole_result{expected + "post_mill_24_options.cnc",
                      "post_mill_24",
                      milling,
                      {{120, "1"}, {121, "1"}, {122, "1"}, {123, "1"}, {124, "1"}}},
        // X wrapped, in increments
        twhole_result{expected + "cylinder_04.cnc", "post_mill_04", cylinder, {{108, "20"}, {109, "1"}, {111, "1"}}},
        // Y wrapped on B, which turns the other way, in increments
        twhole_result{expected + "cylinder_12.cnc",
                      "post_mill_12",
                      cylinder,
                      {{106, "1"}, {107, "2"}, {108, "20"}, {109, "1"}, {110, "1"}, {111, "1"}}},
        // Y wrapped on C, which turns the other way
        twhole_result{expected + "cylinder_24.cnc",
                      "post_mill_24",
                      cylinder,
                      {{106, "1"}, {107, "3"}, {108, "20"}, {109, "1"}, {110, "1"}, {124, "1"}}},
        twhole_result{expected + "cylinder_24.rel",
                      "post_mill_24",
                      cylinder,
                      {{106, "1"}, {107, "3"}, {108, "20"}, {109, "1"}, {110, "1"}, {124, "1"}}}));

}  // namespace
}  // namespace kv
