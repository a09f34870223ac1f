// Whole programs of the mills with languages of their own, and a report of each family.
#include "post/tests/support/whole_results.hpp"

#include <initializer_list>

namespace kv {
namespace {

const std::string folder = "post/mill/tests/expected/languages/";

struct tjob {
  std::string suffix, file;
  tcontrol_values controls = {};
};
const tjob plain{".cnc", "samples/milling.job"}, options{"_options.cnc", plain.file}, report{".rel", plain.file},
    variants{"_variants.cnc", folder + "variants.job"},
    round_x{"_round_x.cnc", "post/mill/tests/expected/cylinder.job", {{108, "20"}, {109, "1"}, {110, "1"}}},
    round_y{"_round_y.cnc", round_x.file, {{106, "1"}, {107, "2"}, {108, "20"}, {109, "1"}, {111, "1"}}},
    scaled{"_scaled.cnc", variants.file, {{104, "2"}}}, wrapped{"_wrapped.cnc", round_x.file, {{105, "25"}}};

// What machines refuse.
constexpr std::string_view cycles = "operation=cycle", boring = "kind=bore", boring_up = "feed_up=yes",
                           taps = "kind=tap", left_taps = "reverse=yes", helices = "helix centre";

twhole_result of(std::string_view machine, const tjob& job, std::initializer_list<int> checked = {},
                 std::initializer_list<std::string_view> without = {}) {
  twhole_result result{folder + std::string(machine) + job.suffix, machine, job.file, job.controls};
  for (int id : checked) result.controls[id] = "1";
  result.without = without;
  return result;
}

const twhole_result programs[] = {
    of("post_mill_01", plain, {}, {boring}),
    of("post_mill_01", options, {120, 121, 122, 123, 125, 126, 127, 128, 129, 130, 131, 133, 134, 135, 136, 137}),
    of("post_mill_01", variants, {115, 120, 121, 123, 125, 133, 136}),
    of("post_mill_01", round_x, {116, 121, 127}),
    of("post_mill_01", round_y),
    of("post_mill_35", plain, {}, {boring}),
    of("post_mill_35", options, {120, 121, 122}, {boring}),
    of("post_mill_35", variants, {120}, {boring}),
    of("post_mill_35", round_y),
    of("post_mill_35", report, {120}, {boring}),
    of("post_mill_10", plain, {}, {boring}),
    of("post_mill_10", options, {120, 121, 122, 123, 124, 125, 126, 127, 128, 129}),
    of("post_mill_10", variants, {121, 123, 124}),
    of("post_mill_10", round_x, {120}),
    of("post_mill_10", round_y, {128}),

    of("post_mill_02", plain),
    of("post_mill_02", options, {120, 121, 122, 123, 124, 125, 126, 127, 128, 129, 130}),
    of("post_mill_02", variants, {115, 121, 126}),
    of("post_mill_02", round_y, {115, 120}),
    of("post_mill_06", plain),
    of("post_mill_06", options, {120, 121, 122, 123, 124, 125, 126, 127, 128, 129, 130, 132, 133}),
    of("post_mill_06", variants, {115, 127, 133}),
    of("post_mill_06", round_x),
    of("post_mill_06", round_y, {115}),
    of("post_mill_06", report, {120}),
    of("post_mill_21", plain),
    of("post_mill_21", options, {120, 121, 122, 123, 124, 125, 126, 127}),
    of("post_mill_21", variants, {120, 127}),
    of("post_mill_21", round_x, {123}),

    of("post_mill_27", plain, {}, {boring_up}),
    of("post_mill_27", options, {120, 121, 122, 123, 124, 125, 126, 127}, {boring_up}),
    of("post_mill_27", variants, {}, {left_taps}),
    of("post_mill_27", round_x),
    of("post_mill_33", plain),
    of("post_mill_33", options, {120, 121, 122, 123}),
    of("post_mill_33", variants, {122, 123}),
    of("post_mill_33", round_y),
    of("post_mill_14", plain),
    of("post_mill_14", options, {120, 121, 122, 123, 124, 125, 126}),
    of("post_mill_14", variants, {123}, {left_taps}),
    of("post_mill_14", round_y, {122}),
    of("post_mill_14", report),

    of("post_mill_16", plain),
    of("post_mill_16", options, {121, 122, 123, 124, 125, 126}),
    of("post_mill_16", variants, {123, 125}),
    of("post_mill_16", round_x),
    of("post_mill_16", report, {125}),
    of("post_mill_13", plain),
    of("post_mill_13", options, {120, 121, 122, 123, 124, 125, 127}),
    of("post_mill_13", variants, {120, 122, 125, 126}),
    of("post_mill_13", round_x, {126}),
    of("post_mill_13", round_y, {120}),
    of("post_mill_36", plain, {}, {taps}),
    of("post_mill_36", variants, {120}, {taps}),
    of("post_mill_36", round_x),

    of("post_mill_38", plain, {}, {cycles}),
    of("post_mill_38", scaled, {}, {cycles}),
    of("post_mill_38", wrapped, {}, {cycles}),
    of("post_mill_39", plain, {}, {cycles}),
    of("post_mill_39", variants, {}, {cycles}),
    of("post_mill_40", plain, {}, {cycles}),
    of("post_mill_40", variants, {}, {cycles}),
    of("post_mill_40", report, {}, {cycles}),

    of("post_mill_17", plain, {}, {helices}),
    of("post_mill_17", variants, {120}, {helices}),
    of("post_mill_17", round_x, {}, {helices}),
    of("post_mill_17", round_y, {120}, {helices}),
    of("post_mill_17", report, {120}, {helices}),
    of("post_mill_37", plain, {}, {helices, taps}),
    of("post_mill_37", options, {120}, {helices}),
    of("post_mill_37", variants, {}, {helices, taps}),
};
INSTANTIATE_TEST_SUITE_P(languages, whole_results, testing::ValuesIn(programs));

}  // namespace
}  // namespace kv
