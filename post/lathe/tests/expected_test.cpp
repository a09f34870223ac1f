#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const texpected_files expected{"post/lathe/tests/expected/"};
const std::string turning = "samples/lathe.job", cycles = "samples/lathe_cycles.job",
                  workshop = expected.folder + "workshop.ini";

const twhole_result results[] = {
    expected("post_lathe_13.cnc", turning),
    expected("post_lathe_13.rel", turning),
    // Tools in front, arcs with centres, constant cutting speed, the spindle the other way round,
    // machine coordinates
    expected("post_lathe_13_options.cnc", turning, {121, 122, 123, 125, 126, 127, 130}),
    // A turret that goes to its reference point, with the blocks of an operator
    expected("post_lathe_13_workshop.cnc", turning, {120, 124, 129}).with_ini(workshop),
    expected("post_lathe_13_cycles.cnc", cycles),
    expected("post_lathe_12.cnc", turning),
    expected("post_lathe_12.rel", turning),
    // The same as of the other one, with X as a diameter, M6 and gear ranges
    expected("post_lathe_12_options.cnc", turning, {120, 121, 122, 123, 124, 126, 128, 129, 130}).with_ini(workshop),
    // The models 8035 and 8055, with a turret
    expected("post_lathe_12_8055.cnc", turning, {125, 127, 131}),
    expected("post_lathe_12_8055_cycles.cnc", cycles, {127}),
};
INSTANTIATE_TEST_SUITE_P(lathes, whole_results, testing::ValuesIn(results));

}  // namespace
}  // namespace kv
