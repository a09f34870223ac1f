// Whole programs and reports of the machines with S and H words, of those without compensation, and of some with D
// words.
#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const texpected_files expected{"post/wire/tests/expected/"};
const std::string all_cuts = expected.folder + "jobs/all_cuts.job", corners = expected.folder + "jobs/corners.job",
                  commands = expected.folder + "jobs/commands.job", sample = "samples/wire.job",
                  profiles = "samples/wire_profiles.job";

const twhole_result results[] = {
    expected("s_and_h/post_wedm_12.cnc", all_cuts),
    expected("s_and_h/post_wedm_12.rel", all_cuts),
    // From G00, with block numbers, values, automatic wire, the tank and both planes
    expected("s_and_h/post_wedm_12_planes.cnc", all_cuts, {121, 123, 124, 125, 126, 128}).with({{104, "12.5"}}),
    // From G28, the angle reversed
    expected("s_and_h/post_wedm_12_g28.cnc", sample, {122, 125, 129}),
    // A taper by U and V
    expected("s_and_h/post_wedm_12_uv.cnc", all_cuts, {127}),
    expected("s_and_h/post_wedm_13.cnc", all_cuts),
    // Inches, and all else but the planes
    expected("s_and_h/post_wedm_13_inches.cnc", all_cuts, {121, 123, 124, 125, 126, 127, 130}).with({{104, "12.5"}}),
    expected("s_and_h/post_wedm_13_inches.rel", all_cuts, {121, 123, 124, 125, 126, 127, 130}).with({{104, "12.5"}}),
    expected("s_and_h/post_wedm_13_planes.cnc", sample, {128}),
    expected("d_and_s/post_wedm_16.cnc", all_cuts),
    // S by the pass, D by value, and every check box
    expected("d_and_s/post_wedm_16_s500.cnc", all_cuts, {121, 122, 123, 124, 127, 130, 133}).with({{104, "12.5"}}),
    expected("d_and_s/post_wedm_16_s500.rel", all_cuts, {121, 122, 123, 124, 127, 130, 133}).with({{104, "12.5"}}),
    // S and D by number, corner control switched off
    expected("d_and_s/post_wedm_16_user.cnc", sample, {126, 129, 132}),
    // A move without offset
    expected("d_and_s/post_wedm_16_held_value.cnc", commands, {130}),
    expected("d_and_s/post_wedm_05_w.cnc", all_cuts),
    expected("d_and_s/post_wedm_05_w.rel", all_cuts),
    // From G00, with D and S, automatic wire and block numbers
    expected("d_and_s/post_wedm_05_alfa_a.cnc", all_cuts, {121, 125, 128, 133, 134}).with({{104, "12.5"}}),
    // From G77
    expected("d_and_s/post_wedm_05_alfa_b.cnc", sample, {122, 125, 126, 129}).with({{180, "7"}}),
    // The operator's D1 and S1, and clearances
    expected("d_and_s/post_wedm_05_alfa_c.cnc", commands, {123, 125, 126, 132}),
    // Heights of straight cuts, no corner control
    expected("d_and_s/post_wedm_05_alfa_i.cnc", commands, {124, 125, 130, 132}).with({{104, "12.5"}}),
    // Stops by the name of the technology
    expected("d_and_s/post_wedm_05_alfa_cia.cnc", commands, {125, 132, 135}),
    expected("d_and_s/post_wedm_05_alfa_cia_profiles.cnc", profiles, {133, 135}),
    expected("e_pack/post_wedm_11.cnc", all_cuts),
    expected("e_pack/post_wedm_11.rel", all_cuts),
    // All options but U and V
    expected("e_pack/post_wedm_11_options.cnc", all_cuts, {120, 122, 124, 125, 126, 127, 128, 129, 130})
        .with({{104, "12.5"}}),
    expected("e_pack/post_wedm_11_uv.cnc", sample, {123, 126}),
    expected("d_and_s/post_wedm_26.cnc", all_cuts),
    expected("d_and_s/post_wedm_26.rel", all_cuts),
    expected("d_and_s/post_wedm_26_millesimal.cnc", profiles, {120}),
    expected("own_offset/post_wedm_30.cnc", all_cuts),
    expected("own_offset/post_wedm_30.rel", all_cuts),
    expected("own_offset/post_wedm_30_corners.cnc", corners),
    expected("own_offset/post_wedm_31.cnc", corners),
    expected("own_offset/post_wedm_31.rel", corners),
    expected("own_offset/post_wedm_31_offset.cnc", corners).with({{104, "0.25"}}),
};
INSTANTIATE_TEST_SUITE_P(all_cuts, whole_results, testing::ValuesIn(results));

}  // namespace
}  // namespace kv
