// Whole programs and reports of the grinders, the sander, the welder and the cutters, for the plain sample jobs.
#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const texpected_files expected{"post/contour/tests/expected/"};
const std::string milling = "samples/milling_plain.job", wire = "samples/wire_plain.job";

const twhole_result results[] = {
    expected("post_grind_01.cnc", milling),
    expected("post_grind_01.rel", milling),
    expected("post_grind_01_planetary.cnc", milling, {120, 121}),
    expected("post_grind_01_oscillatory.cnc", milling, {121}),
    expected("post_grind_02.cnc", milling),
    expected("post_grind_02_options.cnc", milling, {120, 121, 122}),
    expected("post_grind_02_numbered.cnc", milling, {120}),
    expected("post_grind_03.cnc", milling),
    expected("post_grind_03.rel", milling),
    expected("post_grind_03_options.cnc", milling, {120, 121}),
    expected("post_grind_04.cnc", milling),
    expected("post_grind_04.rel", milling),
    expected("post_grind_04_options.cnc", milling, {120, 121, 122}),
    expected("post_grind_04_dress.cnc", milling, {122}),
    expected("post_grind_05.cnc", milling),
    expected("post_grind_05_options.cnc", milling, {120, 121, 122}),
    expected("post_grind_06.cnc", milling),
    expected("post_grind_06_options.cnc", milling, {120, 121, 122}),
    expected("post_grind_07.cnc", wire),
    expected("post_grind_07.rel", wire),
    expected("post_grind_07_options.cnc", wire, {120, 121}),
    expected("post_grind_08.cnc", wire),
    expected("post_grind_08.rel", wire),
    expected("post_grind_08_options.cnc", wire).with({{104, "0.75"}, {105, "12"}}),
    expected("post_grind_09.cnc", wire),
    expected("post_grind_09_options.cnc", wire, {121}).with({{150, "0.05"}}),
    expected("post_sander_01.cnc", milling),
    expected("post_sander_01_options.cnc", milling, {120, 121}).with({{110, "0.5"}, {111, "0.2"}}),
    expected("post_weld_01.cnc", wire),
    expected("post_weld_01.rel", wire),
    expected("post_cut_01.cnc", wire),
    expected("post_cut_01.rel", wire),
    expected("post_cut_01_options.cnc", wire, {120}),
    expected("post_laser_01.cnc", milling),
    expected("post_laser_01_options.cnc", milling, {121, 124, 127, 129})
        .with({{110, "12"},
               {140, "5"},
               {141, "-7.5"},
               {142, "10"},
               {143, "20"},
               {144, "120"},
               {145, "45"},
               {146, "3"},
               {147, "2"}}),
    expected("post_laser_02.cnc", wire),
    expected("post_laser_02_options.cnc", wire, {123, 128, 129})
        .with({{140, "5"}, {141, "-7.5"}, {144, "120"}, {145, "45"}, {146, "3"}, {147, "2"}}),
};
INSTANTIATE_TEST_SUITE_P(contour, whole_results, testing::ValuesIn(results));

}  // namespace
}  // namespace kv
