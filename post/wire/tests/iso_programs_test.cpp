// Whole programs and reports of the ISO machines with H and E, D and S, G60, T codes, taper registers and E-Pack. Every
// option and model that changes a program shows in one of them.
#include "post/tests/support/whole_results.hpp"

#include <initializer_list>
#include <vector>

namespace kv {
namespace {

const std::string folder = "post/wire/tests/expected/";

// The work lies on a support of 10 mm.
twhole_result program(const std::string& family, std::string_view machine, const std::string& job,
                      std::initializer_list<int> checked = {}, const std::string& suffix = "") {
  twhole_result result{folder + family + "/" + std::string(machine) + "_" + job + suffix + ".cnc",
                       machine,
                       job == "sample" ? "samples/wire.job" : folder + "jobs/" + job + ".job",
                       {{104, "10"}}};
  for (int id : checked) result.controls[id] = "1";
  return result;
}

twhole_result with_files(twhole_result result) {
  result.ini = folder + "t_codes/post_wedm_04.ini";
  return result;
}

twhole_result with_heights(twhole_result result) {
  result.controls.insert({{110, "30"}, {111, "12.5"}, {112, "4"}, {113, "7"}});
  return result;
}

const twhole_result programs[] = {
    program("h_and_e", "post_wedm_18", "linked"),
    program("h_and_e", "post_wedm_18", "inclined", {121, 123}),
    program("h_and_e", "post_wedm_18", "profiles", {122, 123, 124, 125}),
    program("h_and_e", "post_wedm_18", "sample", {120, 122}),
    program("d_and_s", "post_wedm_20", "linked", {120}),
    program("d_and_s", "post_wedm_20", "inclined"),
    program("d_and_s", "post_wedm_20", "profiles"),
    program("d_and_s", "post_wedm_20", "sample", {120}),
    program("d_and_s", "post_wedm_25", "linked"),
    program("d_and_s", "post_wedm_25", "inclined", {120}),
    program("d_and_s", "post_wedm_25", "profiles", {120, 121}),
    program("d_and_s", "post_wedm_25", "sample", {121}),
    program("g60", "post_wedm_03", "linked", {123, 124}),
    program("g60", "post_wedm_03", "inclined", {120, 121, 122, 130}),
    program("g60", "post_wedm_03", "inclined", {122, 124, 125, 127, 132}, "_pairs"),
    program("g60", "post_wedm_03", "profiles", {121, 127, 135}),
    program("g60", "post_wedm_03", "sample", {124, 127, 133}),
    program("g60", "post_wedm_03", "linked", {121, 127, 134}, "_tables"),
    program("g60", "post_wedm_03", "sample", {121, 134}, "_tables"),
    program("g60", "post_wedm_03", "profiles", {}, "_plain"),
    program("t_codes", "post_wedm_07", "linked", {123}),
    program("t_codes", "post_wedm_07", "inclined", {120, 121}),
    program("t_codes", "post_wedm_07", "profiles", {122}),
    program("t_codes", "post_wedm_07", "sample", {120, 121, 122, 123}),
    with_files(program("t_codes", "post_wedm_04", "linked", {121, 133, 130})),
    with_files(program("t_codes", "post_wedm_04", "inclined", {123, 124, 125, 126, 128, 129, 134})),
    with_files(program("t_codes", "post_wedm_04", "profiles", {120})),
    with_files(program("t_codes", "post_wedm_04", "profiles", {120, 122, 123, 124, 127, 131}, "_uv")),
    with_files(program("t_codes", "post_wedm_04", "sample", {120, 122, 127})),
    with_files(program("t_codes", "post_wedm_04", "linked", {123, 125}, "_digits")),
    with_heights(program("taper_registers", "post_wedm_14", "linked", {120, 124})),
    with_heights(program("taper_registers", "post_wedm_14", "inclined", {120, 121, 122, 125, 126, 127})),
    with_heights(program("taper_registers", "post_wedm_14", "bare_profiles", {123})),
    program("e_pack", "post_wedm_10", "linked", {122, 123, 126, 129, 133}),
    program("e_pack", "post_wedm_10", "inclined", {120, 122, 124, 125, 131}),
    program("e_pack", "post_wedm_10", "profiles", {121, 123, 132}),
    program("e_pack", "post_wedm_10", "profiles", {121, 125, 128}, "_parts"),
    program("e_pack", "post_wedm_10", "sample", {121, 122, 126, 127, 133}),
    program("e_pack", "post_wedm_15", "linked", {121, 123, 124, 125, 126}),
    program("e_pack", "post_wedm_15", "inclined", {120, 127, 128}),
    program("e_pack", "post_wedm_15", "profiles", {122, 125}),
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
