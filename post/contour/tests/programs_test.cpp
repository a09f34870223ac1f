// Whole programs and reports of the grinders, the sander, the welder and the cutters, for the plain sample jobs.
#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

std::string expected(std::string_view machine, std::string_view ending) {
  return std::string("post/contour/tests/expected/").append(machine).append(ending);
}
twhole_result milling(std::string_view machine, std::string_view ending, const tcontrol_values& controls = {}) {
  return {expected(machine, ending), machine, "samples/milling_plain.job", controls};
}
twhole_result wire(std::string_view machine, std::string_view ending, const tcontrol_values& controls = {}) {
  return {expected(machine, ending), machine, "samples/wire_plain.job", controls};
}

const twhole_result results[] = {
    milling("post_grind_01", ".cnc"),
    milling("post_grind_01", ".rel"),
    milling("post_grind_01", "_planetary.cnc", {{120, "1"}, {121, "1"}}),
    milling("post_grind_01", "_oscillatory.cnc", {{121, "1"}}),
    milling("post_grind_02", ".cnc"),
    milling("post_grind_02", "_options.cnc", {{120, "1"}, {121, "1"}, {122, "1"}}),
    milling("post_grind_02", "_numbered.cnc", {{120, "1"}}),
    milling("post_grind_03", ".cnc"),
    milling("post_grind_03", ".rel"),
    milling("post_grind_03", "_options.cnc", {{120, "1"}, {121, "1"}}),
    milling("post_grind_04", ".cnc"),
    milling("post_grind_04", ".rel"),
    milling("post_grind_04", "_options.cnc", {{120, "1"}, {121, "1"}, {122, "1"}}),
    milling("post_grind_04", "_dress.cnc", {{122, "1"}}),
    milling("post_grind_05", ".cnc"),
    milling("post_grind_05", "_options.cnc", {{120, "1"}, {121, "1"}, {122, "1"}}),
    milling("post_grind_06", ".cnc"),
    milling("post_grind_06", "_options.cnc", {{120, "1"}, {121, "1"}, {122, "1"}}),
    wire("post_grind_07", ".cnc"),
    wire("post_grind_07", ".rel"),
    wire("post_grind_07", "_options.cnc", {{120, "1"}, {121, "1"}}),
    wire("post_grind_08", ".cnc"),
    wire("post_grind_08", ".rel"),
    wire("post_grind_08", "_options.cnc", {{104, "0.75"}, {105, "12"}}),
    wire("post_grind_09", ".cnc"),
    wire("post_grind_09", "_options.cnc", {{121, "1"}, {150, "0.05"}}),
    milling("post_sander_01", ".cnc"),
    milling("post_sander_01", "_options.cnc", {{110, "0.5"}, {111, "0.2"}, {120, "1"}, {121, "1"}}),
    wire("post_weld_01", ".cnc"),
    wire("post_weld_01", ".rel"),
    wire("post_cut_01", ".cnc"),
    wire("post_cut_01", ".rel"),
    wire("post_cut_01", "_options.cnc", {{120, "1"}}),
    milling("post_laser_01", ".cnc"),
    milling("post_laser_01", "_options.cnc",
            {{110, "12"},
             {121, "1"},
             {124, "1"},
             {127, "1"},
             {129, "1"},
             {140, "5"},
             {141, "-7.5"},
             {142, "10"},
             {143, "20"},
             {144, "120"},
             {145, "45"},
             {146, "3"},
             {147, "2"}}),
    wire("post_laser_02", ".cnc"),
    wire("post_laser_02", "_options.cnc",
         {{123, "1"},
          {128, "1"},
          {129, "1"},
          {140, "5"},
          {141, "-7.5"},
          {144, "120"},
          {145, "45"},
          {146, "3"},
          {147, "2"}}),
};
INSTANTIATE_TEST_SUITE_P(contour, whole_results, testing::ValuesIn(results));

}  // namespace
}  // namespace kv
