// Whole programs and reports of the machines with S and H words, of those without compensation, and of some with D
// words.
#include "post/tests/support/whole_results.hpp"

namespace kv {
namespace {

const std::string expected = "post/wire/tests/expected/", all_cuts = expected + "jobs/all_cuts.job",
                  corners = expected + "jobs/corners.job", commands = expected + "jobs/commands.job",
                  sample = "samples/wire.job", profiles = "samples/wire_profiles.job";

INSTANTIATE_TEST_SUITE_P(
    all_cuts, whole_results,
    testing::ValuesIn(std::vector<twhole_result>{
        {expected + "s_and_h/post_wedm_12.cnc", "post_wedm_12", all_cuts},
        {expected + "s_and_h/post_wedm_12.rel", "post_wedm_12", all_cuts},
        // From G00, with block numbers, values, automatic wire, the tank and both planes
        {expected + "s_and_h/post_wedm_12_planes.cnc",
         "post_wedm_12",
         all_cuts,
         {{104, "12.5"}, {121, "1"}, {123, "1"}, {124, "1"}, {125, "1"}, {126, "1"}, {128, "1"}}},
        // From G28, the angle reversed
        {expected + "s_and_h/post_wedm_12_g28.cnc", "post_wedm_12", sample, {{122, "1"}, {125, "1"}, {129, "1"}}},
        // A taper by U and V
        {expected + "s_and_h/post_wedm_12_uv.cnc", "post_wedm_12", all_cuts, {{127, "1"}}},
        {expected + "s_and_h/post_wedm_13.cnc", "post_wedm_13", all_cuts},
        // Inches, and all else but the planes
        {expected + "s_and_h/post_wedm_13_inches.cnc",
         "post_wedm_13",
         all_cuts,
         {{104, "12.5"}, {121, "1"}, {123, "1"}, {124, "1"}, {125, "1"}, {126, "1"}, {127, "1"}, {130, "1"}}},
        {expected + "s_and_h/post_wedm_13_inches.rel",
         "post_wedm_13",
         all_cuts,
         {{104, "12.5"}, {121, "1"}, {123, "1"}, {124, "1"}, {125, "1"}, {126, "1"}, {127, "1"}, {130, "1"}}},
        {expected + "s_and_h/post_wedm_13_planes.cnc", "post_wedm_13", sample, {{128, "1"}}},
        {expected + "d_and_s/post_wedm_16.cnc", "post_wedm_16", all_cuts},
        // S by the pass, D by value, and every check box
        {expected + "d_and_s/post_wedm_16_s500.cnc",
         "post_wedm_16",
         all_cuts,
         {{104, "12.5"}, {121, "1"}, {122, "1"}, {123, "1"}, {124, "1"}, {127, "1"}, {130, "1"}, {133, "1"}}},
        {expected + "d_and_s/post_wedm_16_s500.rel",
         "post_wedm_16",
         all_cuts,
         {{104, "12.5"}, {121, "1"}, {122, "1"}, {123, "1"}, {124, "1"}, {127, "1"}, {130, "1"}, {133, "1"}}},
        // S and D by number, corner control switched off
        {expected + "d_and_s/post_wedm_16_user.cnc", "post_wedm_16", sample, {{126, "1"}, {129, "1"}, {132, "1"}}},
        // A move without offset
        {expected + "d_and_s/post_wedm_16_held_value.cnc", "post_wedm_16", commands, {{130, "1"}}},
        {expected + "d_and_s/post_wedm_05_w.cnc", "post_wedm_05", all_cuts},
        {expected + "d_and_s/post_wedm_05_w.rel", "post_wedm_05", all_cuts},
        // From G00, with D and S, automatic wire and block numbers
        {expected + "d_and_s/post_wedm_05_alfa_a.cnc",
         "post_wedm_05",
         all_cuts,
         {{104, "12.5"}, {121, "1"}, {125, "1"}, {128, "1"}, {133, "1"}, {134, "1"}}},
        // From G77
        {expected + "d_and_s/post_wedm_05_alfa_b.cnc",
         "post_wedm_05",
         sample,
         {{122, "1"}, {125, "1"}, {126, "1"}, {129, "1"}, {180, "7"}}},
        // The operator's D1 and S1, and clearances
        {expected + "d_and_s/post_wedm_05_alfa_c.cnc",
         "post_wedm_05",
         commands,
         {{123, "1"}, {125, "1"}, {126, "1"}, {132, "1"}}},
        // Heights of straight cuts, no corner control
        {expected + "d_and_s/post_wedm_05_alfa_i.cnc",
         "post_wedm_05",
         commands,
         {{104, "12.5"}, {124, "1"}, {125, "1"}, {130, "1"}, {132, "1"}}},
        // Stops by the name of the technology
        {expected + "d_and_s/post_wedm_05_alfa_cia.cnc",
         "post_wedm_05",
         commands,
         {{125, "1"}, {132, "1"}, {135, "1"}}},
        {expected + "d_and_s/post_wedm_05_alfa_cia_profiles.cnc", "post_wedm_05", profiles, {{133, "1"}, {135, "1"}}},
        {expected + "e_pack/post_wedm_11.cnc", "post_wedm_11", all_cuts},
        {expected + "e_pack/post_wedm_11.rel", "post_wedm_11", all_cuts},
        // All options but U and V
        {expected + "e_pack/post_wedm_11_options.cnc",
         "post_wedm_11",
         all_cuts,
         {{104, "12.5"},
          {120, "1"},
          {122, "1"},
          {124, "1"},
          {125, "1"},
          {126, "1"},
          {127, "1"},
          {128, "1"},
          {129, "1"},
          {130, "1"}}},
        {expected + "e_pack/post_wedm_11_uv.cnc", "post_wedm_11", sample, {{123, "1"}, {126, "1"}}},
        {expected + "d_and_s/post_wedm_26.cnc", "post_wedm_26", all_cuts},
        {expected + "d_and_s/post_wedm_26.rel", "post_wedm_26", all_cuts},
        {expected + "d_and_s/post_wedm_26_millesimal.cnc", "post_wedm_26", profiles, {{120, "1"}}},
        {expected + "own_offset/post_wedm_30.cnc", "post_wedm_30", all_cuts},
        {expected + "own_offset/post_wedm_30.rel", "post_wedm_30", all_cuts},
        {expected + "own_offset/post_wedm_30_corners.cnc", "post_wedm_30", corners},
        {expected + "own_offset/post_wedm_31.cnc", "post_wedm_31", corners},
        {expected + "own_offset/post_wedm_31.rel", "post_wedm_31", corners},
        {expected + "own_offset/post_wedm_31_offset.cnc", "post_wedm_31", corners, {{104, "0.25"}}}}));

}  // namespace
}  // namespace kv
