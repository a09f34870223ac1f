#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const std::string expected = "post/lathe/tests/expected/", turning = "samples/lathe.job",
                  cycles = "samples/lathe_cycles.job", workshop = expected + "workshop.ini";

INSTANTIATE_TEST_SUITE_P(
    lathes, whole_results,
    testing::Values(twhole_result{expected + "post_lathe_13.cnc", "post_lathe_13", turning},
                    twhole_result{expected + "post_lathe_13.rel", "post_lathe_13", turning},
                    // Tools in front, arcs with centres, constant cutting speed, the spindle the other way round,
                    // machine coordinates
                    twhole_result{expected + "post_lathe_13_options.cnc",
                                  "post_lathe_13",
                                  turning,
                                  {{121, "1"}, {122, "1"}, {123, "1"}, {125, "1"}, {126, "1"}, {127, "1"}, {130, "1"}}},
                    // A turret that goes to its reference point, with the blocks of an operator
                    twhole_result{expected + "post_lathe_13_workshop.cnc",
                                  "post_lathe_13",
                                  turning,
                                  {{120, "1"}, {124, "1"}, {129, "1"}},
                                  workshop},
                    twhole_result{expected + "post_lathe_13_cycles.cnc", "post_lathe_13", cycles},
                    twhole_result{expected + "post_lathe_12.cnc", "post_lathe_12", turning},
                    twhole_result{expected + "post_lathe_12.rel", "post_lathe_12", turning},
                    // The same as of the other one, with X as a diameter, M6 and gear ranges
                    twhole_result{expected + "post_lathe_12_options.cnc",
                                  "post_lathe_12",
                                  turning,
                                  {{120, "1"},
                                   {121, "1"},
                                   {122, "1"},
                                   {123, "1"},
                                   {124, "1"},
                                   {126, "1"},
                                   {128, "1"},
                                   {129, "1"},
                                   {130, "1"}},
                                  workshop},
                    // The models 8035 and 8055, with a turret
                    twhole_result{expected + "post_lathe_12_8055.cnc",
                                  "post_lathe_12",
                                  turning,
                                  {{125, "1"}, {127, "1"}, {131, "1"}}},
                    twhole_result{expected + "post_lathe_12_8055_cycles.cnc", "post_lathe_12", cycles, {{127, "1"}}}));

}  // namespace
}  // namespace kv
