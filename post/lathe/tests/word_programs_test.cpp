// Whole programs and reports of the ISO, Mazak-type, Fagor-type and Siemens-style lathes: of the sample jobs, and of
// one with what those lack. They were worked out apart from the machines: when one differs, find out who is right
// before touching it.
#include "post/tests/support/whole_results.hpp"

#include <vector>

namespace kv {
namespace {

const texpected_files expected{"post/lathe/tests/expected/word_programs/"};
const std::string sample = "samples/lathe.job", cycles = "samples/lathe_cycles.job",
                  variants = expected.folder + "variants.job";
const std::string workshop = "post/lathe/tests/expected/workshop.ini";

// Operations whose cycles not every control has.
constexpr std::string_view inner_cone = "Rosca interna", two_starts = "Rosca M40x3 2 entradas",
                           rigid_tap = "Rosca com Macho 1", floating_tap = "Rosca com Macho 2",
                           three_starts = "Tres entradas", shallow_cone = "Cone raso";

const twhole_result programs[] = {
    expected("post_lathe_19_sample.cnc", sample),
    expected("post_lathe_19_cycles.cnc", cycles, {126, 128}).leaving_out({two_starts}),
    expected("post_lathe_19_variants.cnc", variants, {120, 121, 122, 123, 124, 125, 127, 128, 129, 130})
        .with_ini(workshop)
        .leaving_out({three_starts}),
    expected("post_lathe_14_sample.cnc", sample).leaving_out({inner_cone}),
    expected("post_lathe_14_cycles.cnc", cycles, {124, 128, 130, 131, 133}),
    expected("post_lathe_14_variants.cnc", variants, {120, 121, 122, 123, 124, 125, 126, 127, 132})
        .with_ini(workshop)
        .leaving_out({three_starts, shallow_cone}),
    expected("post_lathe_16_sample.cnc", sample),
    expected("post_lathe_16_sample_g630.cnc", sample, {125}),
    expected("post_lathe_16_cycles.cnc", cycles),
    expected("post_lathe_16_variants.cnc", variants, {120, 121, 122, 123, 124}).with_ini(workshop),
    expected("post_lathe_20_sample.cnc", sample),
    expected("post_lathe_20_cycles.cnc", cycles).leaving_out({two_starts}),
    expected("post_lathe_20_variants.cnc", variants, {121, 122, 123, 124, 125, 126, 127})
        .with_ini(workshop)
        .leaving_out({three_starts}),
    expected("post_lathe_10_sample.cnc", sample),
    expected("post_lathe_10_cycles.cnc", cycles, {126}).leaving_out({two_starts}),
    expected("post_lathe_10_variants.cnc", variants, {120, 121, 122, 123, 124, 125, 127, 128, 129, 130})
        .with_ini(workshop)
        .leaving_out({three_starts}),
    expected("post_lathe_06_sample.cnc", sample),
    expected("post_lathe_06_sample_g78.cnc", sample, {128, 129, 137}),
    expected("post_lathe_06_cycles.cnc", cycles, {136}),
    expected("post_lathe_06_variants.cnc", variants, {120, 121, 122, 123, 124, 125, 126, 127, 130, 131, 133, 135})
        .with_ini(workshop),
    expected("post_lathe_06_variants_g33.cnc", variants, {138}),
    expected("post_lathe_06_cycles_driven.cnc", cycles, {132}),
    expected("post_lathe_15_sample.cnc", sample),
    expected("post_lathe_15_cycles.cnc", cycles, {132}),
    expected("post_lathe_15_variants.cnc", variants, {120, 121, 122, 123, 124, 125, 126, 127, 128, 129, 130, 132})
        .with_ini(workshop),
    expected("post_lathe_23_sample.cnc", sample),
    expected("post_lathe_23_cycles.cnc", cycles).leaving_out({two_starts}),
    expected("post_lathe_23_variants.cnc", variants, {120, 121, 122, 123, 124, 125, 126, 127})
        .with_ini(workshop)
        .leaving_out({three_starts}),
    expected("post_lathe_18_sample.cnc", sample),
    expected("post_lathe_18_cycles.cnc", cycles).leaving_out({two_starts}),
    expected("post_lathe_18_variants.cnc", variants, {121, 122}).with_ini(workshop).leaving_out({three_starts}),
    expected("post_lathe_22_sample.cnc", sample),
    expected("post_lathe_22_cycles.cnc", cycles).leaving_out({two_starts}),
    expected("post_lathe_22_variants.cnc", variants, {121, 122}).with_ini(workshop).leaving_out({three_starts}),
    expected("post_lathe_08_sample.cnc", sample),
    expected("post_lathe_08_cycles.cnc", cycles, {127, 131}),
    expected("post_lathe_08_variants.cnc", variants, {120, 121, 122, 123, 124, 125, 126, 127, 128, 129, 130, 131})
        .with_ini(workshop),
    expected("post_lathe_11_sample.cnc", sample),
    expected("post_lathe_11_cycles.cnc", cycles, {131}).leaving_out({two_starts}),
    expected("post_lathe_11_variants.cnc", variants, {120, 121, 122, 123, 124, 125, 126, 127, 128, 129, 131, 132})
        .with_ini(workshop)
        .leaving_out({three_starts}),
    expected("post_lathe_11_variants_legacy.cnc", variants, {123, 130}).leaving_out({three_starts}),
    expected("post_lathe_09_sample.cnc", sample),
    expected("post_lathe_09_cycles.cnc", cycles).leaving_out({rigid_tap}),
    expected("post_lathe_09_cycles_810.cnc", cycles, {122, 132}),
    expected("post_lathe_09_variants.cnc", variants, {120, 121, 122, 123, 124, 125, 126, 127, 128, 129, 130, 133, 134})
        .with_ini(workshop),
    expected("post_lathe_09_variants_802c.cnc", variants, {123, 131}),
    expected("post_lathe_21_sample.cnc", sample),
    expected("post_lathe_21_variants.cnc", variants, {121, 122, 123, 124, 125, 126, 127, 128, 129})
        .with_ini(workshop)
        .leaving_out({three_starts}),
    expected("post_lathe_22_sample.rel", sample),
    expected("post_lathe_08_sample.rel", sample),
    expected("post_lathe_21_sample.rel", sample, {123}),
    expected("post_lathe_15_cycles.rel", cycles),
};
INSTANTIATE_TEST_SUITE_P(word_programs, whole_results, testing::ValuesIn(programs));

TEST(word_programs, stop_in_front_of_each_cycle_that_the_control_lacks) {
  for (const twhole_result& c : programs)
    for (std::string_view operation : c.without) {
      SCOPED_TRACE(c.file + ", " + std::string(operation));
      twhole_result with_it = c;
      std::erase(with_it.without, operation);
      const tpost_result stopped = with_it.run();
      EXPECT_EQ(stopped.error, fault::no_such_cycle);
      EXPECT_EQ(stopped.operation, operation);
      EXPECT_TRUE(bytes_of(source_file(c.file)).starts_with(stopped.program)) << stopped.program;
    }
}

}  // namespace
}  // namespace kv
