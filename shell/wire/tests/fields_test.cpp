// Every field of the wire-EDM dialogs steers what it says.
#include "common/geometry/scalar.hpp"
#include "common/records/wire_parameters.hpp"
#include "shell/milling/tests/scripts.hpp"
#include "tests/support/kept_fields.hpp"

namespace kv::milling_scripts {
namespace {

using p = tedm_op_params;
using tfields = std::vector<tkept_field<p>>;

auto x(tpoint p::*point) {
  return [point](const p& kept) { return (kept.*point).x; };
}
auto y(tpoint p::*point) {
  return [point](const p& kept) { return (kept.*point).y; };
}
auto of(auto field) {
  return [field](const p& kept) { return std::invoke(field, kept.technology); };
}
auto in_table(auto field) {
  return [field](const p& kept) { return std::invoke(field, kept.technology.table); };
}

// The same in three dialogs, with controls of their own for the points.
tfields with_ends(const std::string& threading, const std::string& open_and_cut, int radius, int optimise, int style,
                  tfields own) {
  own.insert(own.end(), {{threading + "=27,28", x(&p::threading_point), 27},
                         {threading + "=27,28", y(&p::threading_point), 28},
                         {open_and_cut + "=29,30", x(&p::cut_point), 29},
                         {open_and_cut + "=29,30", y(&p::cut_point), 30},
                         {std::to_string(radius) + "=0.5", &p::lead_radius},
                         {optimise, &p::optimize},
                         {{{style, te_gota}, {style + 1, te_meiagota}, {style + 2, te_em_u}}, &p::entry_style}});
  return own;
}

std::string pass_field(int pass, int kind) { return std::to_string(101 + 4 * pass + kind); }

tfields technology_fields() {
  tfields fields{{{{153, 1}, {154, 0}}, in_table(&tedm_pass_table::die)},
                 {"155=0.2", of(&tedm_technology::wire_diameter)},
                 {"156=0.6", in_table(&tedm_pass_table::withdrawal)},
                 {"150=1;press 6", in_table(&tedm_pass_table::side), cp_sem},
                 {"153=1 151=1", in_table(&tedm_pass_table::side), cp_esq},
                 {"154=1 152=1", in_table(&tedm_pass_table::side), cp_dir},
                 {157, of(&tedm_technology::fast_exit)},
                 {158, of(&tedm_technology::support_finish)},
                 {159, of(&tedm_technology::stop_after_main_cut)},
                 {160, of(&tedm_technology::no_core)},
                 tkept_field<p>("161=TECHNO"),
                 {"162=77", of(&tedm_technology::entry_technology)}};
  for (int pass = 0; pass < twire_pass::most_passes; ++pass) {
    const std::string on = pass == 0 ? "" : std::to_string(140 + pass) + "=1 ";
    const auto kept = [pass](auto value) {
      return in_table([=](const tedm_pass_table& table) { return table.passes[pass].*value; });
    };
    fields.insert(fields.end(), {{on + pass_field(pass, 0) + "=2.5", kept(&tedm_pass_entry::feed)},
                                 {on + pass_field(pass, 1) + "=0.15", kept(&tedm_pass_entry::comp_value)},
                                 {on + pass_field(pass, 2) + "=56", kept(&tedm_pass_entry::comp_register)},
                                 {on + pass_field(pass, 3) + "=78", kept(&tedm_pass_entry::technology)}});
  }
  return fields;
}

const toperation_fields<p> operations[] = {
    {.contours = square,
     .select = "command 162;",
     .command = 4001,
     .name = "FIO2D",
     .always = "100=30,30 108=0",
     .reopens = false,
     .fields = with_ends("100", "108=1 102", 106, 109, 115, {{"104=12,2", &p::effective_height, 10}})},
    {.contours = square,
     .select = "command 162;",
     .command = 4008,
     .name = "FIOINCLIN",
     .always = "100=30,30 111=0 105=10,0 109=1",
     .reopens = false,
     .fields = with_ends(
         "100", "111=1 102", 104, 112, 115,
         {{"110=12", &p::effective_height}, {"109=2", [](const p& kept) { return rad_to_deg(kept.taper_angle); }}})},
    {.contours = square,
     .select = "command 162;",
     .command = 4004,
     .name = "FIOPOCK",
     .always = "100=30,30 102=0.2 103=5 104=2 105=0.1",
     .reopens = false,
     .fields = {{"100=27,28", x(&p::threading_point), 27},
                {"100=27,28", y(&p::threading_point), 28},
                {"102=0.3", &p::pocket_offset},
                {"103=4", &p::pocket_step},
                {"104=3", &p::initial_over_material},
                {"105=0.2", &p::finishing_over_material},
                {"106=12,2", &p::effective_height, 10}}},
    {.contours = square + "command 4001;answer FIO2D 107=Die 100=30,30;",
     .command = 4006,
     .name = "FIOTECNO",
     .fields = technology_fields()}};

class wire_fields : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(dialogs, wire_fields, testing::Range(0, int{std::size(operations)}));
TEST_P(wire_fields, are_kept) { expect_kept(operations[GetParam()]); }

}  // namespace
}  // namespace kv::milling_scripts
