// Whole programs and reports of the ISO machines with H and E, D and S, G60, T codes, taper registers and E-Pack. Every
// option and model that changes a program shows in one of them.
#include "post/tests/support/whole_results.hpp"

#include <vector>

namespace kv {
namespace {

const texpected_files expected{"post/wire/tests/expected/", {{104, "10"}}};  // the work lies on a support of 10 mm
const std::string sample = "samples/wire.job", linked = expected.folder + "jobs/linked.job",
                  inclined = expected.folder + "jobs/inclined.job", profiles = expected.folder + "jobs/profiles.job",
                  bare_profiles = expected.folder + "jobs/bare_profiles.job",
                  files = expected.folder + "t_codes/post_wedm_04.ini";
const tcontrol_values heights{{110, "30"}, {111, "12.5"}, {112, "4"}, {113, "7"}};

const twhole_result programs[] = {
    expected("h_and_e/post_wedm_18_linked.cnc", linked),
    expected("h_and_e/post_wedm_18_inclined.cnc", inclined, {121, 123}),
    expected("h_and_e/post_wedm_18_profiles.cnc", profiles, {122, 123, 124, 125}),
    expected("h_and_e/post_wedm_18_sample.cnc", sample, {120, 122}),
    expected("d_and_s/post_wedm_20_linked.cnc", linked, {120}),
    expected("d_and_s/post_wedm_20_inclined.cnc", inclined),
    expected("d_and_s/post_wedm_20_profiles.cnc", profiles),
    expected("d_and_s/post_wedm_20_sample.cnc", sample, {120}),
    expected("d_and_s/post_wedm_25_linked.cnc", linked),
    expected("d_and_s/post_wedm_25_inclined.cnc", inclined, {120}),
    expected("d_and_s/post_wedm_25_profiles.cnc", profiles, {120, 121}),
    expected("d_and_s/post_wedm_25_sample.cnc", sample, {121}),
    expected("g60/post_wedm_03_linked.cnc", linked, {123, 124}),
    expected("g60/post_wedm_03_inclined.cnc", inclined, {120, 121, 122, 130}),
    expected("g60/post_wedm_03_inclined_pairs.cnc", inclined, {122, 124, 125, 127, 132}),
    expected("g60/post_wedm_03_profiles.cnc", profiles, {121, 127, 135}),
    expected("g60/post_wedm_03_sample.cnc", sample, {124, 127, 133}),
    expected("g60/post_wedm_03_linked_tables.cnc", linked, {121, 127, 134}),
    expected("g60/post_wedm_03_sample_tables.cnc", sample, {121, 134}),
    expected("g60/post_wedm_03_profiles_plain.cnc", profiles),
    expected("t_codes/post_wedm_07_linked.cnc", linked, {123}),
    expected("t_codes/post_wedm_07_inclined.cnc", inclined, {120, 121}),
    expected("t_codes/post_wedm_07_profiles.cnc", profiles, {122}),
    expected("t_codes/post_wedm_07_sample.cnc", sample, {120, 121, 122, 123}),
    expected("t_codes/post_wedm_04_linked.cnc", linked, {121, 133, 130}).with_ini(files),
    expected("t_codes/post_wedm_04_inclined.cnc", inclined, {123, 124, 125, 126, 128, 129, 134}).with_ini(files),
    expected("t_codes/post_wedm_04_profiles.cnc", profiles, {120}).with_ini(files),
    expected("t_codes/post_wedm_04_profiles_uv.cnc", profiles, {120, 122, 123, 124, 127, 131}).with_ini(files),
    expected("t_codes/post_wedm_04_sample.cnc", sample, {120, 122, 127}).with_ini(files),
    expected("t_codes/post_wedm_04_linked_digits.cnc", linked, {123, 125}).with_ini(files),
    expected("taper_registers/post_wedm_14_linked.cnc", linked, {120, 124}).with(heights),
    expected("taper_registers/post_wedm_14_inclined.cnc", inclined, {120, 121, 122, 125, 126, 127}).with(heights),
    expected("taper_registers/post_wedm_14_bare_profiles.cnc", bare_profiles, {123}).with(heights),
    expected("e_pack/post_wedm_10_linked.cnc", linked, {122, 123, 126, 129, 133}),
    expected("e_pack/post_wedm_10_inclined.cnc", inclined, {120, 122, 124, 125, 131}),
    expected("e_pack/post_wedm_10_profiles.cnc", profiles, {121, 123, 132}),
    expected("e_pack/post_wedm_10_profiles_parts.cnc", profiles, {121, 125, 128}),
    expected("e_pack/post_wedm_10_sample.cnc", sample, {121, 122, 126, 127, 133}),
    expected("e_pack/post_wedm_15_linked.cnc", linked, {121, 123, 124, 125, 126}),
    expected("e_pack/post_wedm_15_inclined.cnc", inclined, {120, 127, 128}),
    expected("e_pack/post_wedm_15_profiles.cnc", profiles, {122, 125}),
};

// Of the first program of each machine; not of the one that counts the document's folder among its characters.
std::vector<twhole_result> reports() {
  std::vector<twhole_result> results;
  for (const twhole_result& result : programs) {
    if (result.machine == "post_wedm_03" || (!results.empty() && results.back().machine == result.machine)) continue;
    std::string& file = results.emplace_back(result).file;
    file.replace(file.rfind('.'), std::string::npos, ".rel");
  }
  return results;
}

INSTANTIATE_TEST_SUITE_P(iso_wire_programs, whole_results, testing::ValuesIn(programs));
INSTANTIATE_TEST_SUITE_P(iso_wire_reports, whole_results, testing::ValuesIn(reports()));

}  // namespace
}  // namespace kv
