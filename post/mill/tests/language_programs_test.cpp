// Whole programs of the mills with languages of their own, and a report of each family.
#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const texpected_files expected{"post/mill/tests/expected/languages/"};
const std::string sample = "samples/milling.job", variants = expected.folder + "variants.job",
                  cylinder = "post/mill/tests/expected/cylinder.job";
const tcontrol_values round_x{{108, "20"}, {109, "1"}, {110, "1"}},
    round_y{{106, "1"}, {107, "2"}, {108, "20"}, {109, "1"}, {111, "1"}};
// The tool lies along Y.
const tcontrol_values along_y{{120, "0"}}, along_y_on_16{{123, "0"}};

// What machines refuse.
constexpr std::string_view cycles = "operation=cycle", boring = "kind=bore", boring_up = "feed_up=yes",
                           taps = "kind=tap", left_taps = "reverse=yes", helices = "helix centre";

const twhole_result programs[] = {
    expected("post_mill_01.cnc", sample).leaving_out({boring}),
    expected("post_mill_01_options.cnc", sample,
             {120, 121, 122, 123, 125, 126, 127, 128, 129, 130, 131, 133, 134, 135, 136, 137}),
    expected("post_mill_01_variants.cnc", variants, {115, 120, 121, 123, 125, 133, 136}),
    expected("post_mill_01_round_x.cnc", cylinder, {116, 121, 127}).with(round_x),
    expected("post_mill_01_round_y.cnc", cylinder).with(round_y),
    expected("post_mill_35.cnc", sample).with(along_y).leaving_out({boring}),
    expected("post_mill_35_options.cnc", sample, {120, 121, 122}).leaving_out({boring}),
    expected("post_mill_35_variants.cnc", variants, {120}).leaving_out({boring}),
    expected("post_mill_35_round_y.cnc", cylinder).with(along_y).with(round_y),
    expected("post_mill_35.rel", sample, {120}).leaving_out({boring}),
    expected("post_mill_10.cnc", sample).with(along_y).leaving_out({boring}),
    expected("post_mill_10_options.cnc", sample, {120, 121, 122, 123, 124, 125, 126, 127, 128, 129}),
    expected("post_mill_10_variants.cnc", variants, {121, 123, 124}).with(along_y),
    expected("post_mill_10_round_x.cnc", cylinder, {120}).with(round_x),
    expected("post_mill_10_round_y.cnc", cylinder, {128}).with(along_y).with(round_y),

    expected("post_mill_02.cnc", sample),
    expected("post_mill_02_options.cnc", sample, {120, 121, 122, 123, 124, 125, 126, 127, 128, 129, 130}),
    expected("post_mill_02_variants.cnc", variants, {115, 121, 126}),
    expected("post_mill_02_round_y.cnc", cylinder, {115, 120}).with(round_y),
    expected("post_mill_06.cnc", sample),
    expected("post_mill_06_options.cnc", sample, {120, 121, 122, 123, 124, 125, 126, 127, 128, 129, 130, 132, 133}),
    expected("post_mill_06_variants.cnc", variants, {115, 127, 133}),
    expected("post_mill_06_round_x.cnc", cylinder).with(round_x),
    expected("post_mill_06_round_y.cnc", cylinder, {115}).with(round_y),
    expected("post_mill_06.rel", sample, {120}),
    expected("post_mill_21.cnc", sample),
    expected("post_mill_21_options.cnc", sample, {120, 121, 122, 123, 124, 125, 126, 127}),
    expected("post_mill_21_variants.cnc", variants, {120, 127}),
    expected("post_mill_21_round_x.cnc", cylinder, {123}).with(round_x),

    expected("post_mill_27.cnc", sample).leaving_out({boring_up}),
    expected("post_mill_27_options.cnc", sample, {120, 121, 122, 123, 124, 125, 126, 127}).leaving_out({boring_up}),
    expected("post_mill_27_variants.cnc", variants).leaving_out({left_taps}),
    expected("post_mill_27_round_x.cnc", cylinder).with(round_x),
    expected("post_mill_33.cnc", sample),
    expected("post_mill_33_options.cnc", sample, {120, 121, 122, 123}),
    expected("post_mill_33_variants.cnc", variants, {122, 123}),
    expected("post_mill_33_round_y.cnc", cylinder).with(round_y),
    expected("post_mill_14.cnc", sample),
    expected("post_mill_14_options.cnc", sample, {120, 121, 122, 123, 124, 125, 126}),
    expected("post_mill_14_variants.cnc", variants, {123}).leaving_out({left_taps}),
    expected("post_mill_14_round_y.cnc", cylinder, {122}).with(round_y),
    expected("post_mill_14.rel", sample),

    expected("post_mill_16.cnc", sample).with(along_y_on_16),
    expected("post_mill_16_options.cnc", sample, {121, 122, 123, 124, 125, 126}),
    expected("post_mill_16_variants.cnc", variants, {123, 125}),
    expected("post_mill_16_round_x.cnc", cylinder).with(along_y_on_16).with(round_x),
    expected("post_mill_16.rel", sample, {125}).with(along_y_on_16),
    expected("post_mill_13.cnc", sample).with(along_y),
    expected("post_mill_13_options.cnc", sample, {120, 121, 122, 123, 124, 125, 127}),
    expected("post_mill_13_variants.cnc", variants, {120, 122, 125, 126}),
    expected("post_mill_13_round_x.cnc", cylinder, {126}).with(along_y).with(round_x),
    expected("post_mill_13_round_y.cnc", cylinder, {120}).with(round_y),
    expected("post_mill_36.cnc", sample).leaving_out({taps}),
    expected("post_mill_36_variants.cnc", variants, {120}).leaving_out({taps}),
    expected("post_mill_36_round_x.cnc", cylinder).with(round_x),

    expected("post_mill_38.cnc", sample).leaving_out({cycles}),
    expected("post_mill_38_scaled.cnc", variants).with({{104, "2"}}).leaving_out({cycles}),
    expected("post_mill_38_wrapped.cnc", cylinder).with({{105, "25"}}).leaving_out({cycles}),
    expected("post_mill_39.cnc", sample).leaving_out({cycles}),
    expected("post_mill_39_variants.cnc", variants).leaving_out({cycles}),
    expected("post_mill_40.cnc", sample).leaving_out({cycles}),
    expected("post_mill_40_variants.cnc", variants).leaving_out({cycles}),
    expected("post_mill_40.rel", sample).leaving_out({cycles}),

    expected("post_mill_17.cnc", sample).with(along_y).leaving_out({helices}),
    expected("post_mill_17_variants.cnc", variants, {120}).leaving_out({helices}),
    expected("post_mill_17_round_x.cnc", cylinder).with(along_y).with(round_x).leaving_out({helices}),
    expected("post_mill_17_round_y.cnc", cylinder, {120}).with(round_y).leaving_out({helices}),
    expected("post_mill_17.rel", sample, {120}).leaving_out({helices}),
    expected("post_mill_37.cnc", sample).leaving_out({helices, taps}),
    expected("post_mill_37_options.cnc", sample, {120}).leaving_out({helices}),
    expected("post_mill_37_variants.cnc", variants).leaving_out({helices, taps}),
};
INSTANTIATE_TEST_SUITE_P(languages, whole_results, testing::ValuesIn(programs));

}  // namespace
}  // namespace kv
