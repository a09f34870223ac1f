// Holes that are milled, in a helix or level by level.
#include "shell/faults.hpp"
#include "shell/milling/operations/macro_course.hpp"

namespace kv {
namespace {

enum {
  coolant = 107,
  without = 110,
  left,
  right,
  side_step = 122,
  lead_radius,
  counter_clockwise = 126,
  clockwise,
  ramp_angle = 131
};
constexpr int wrong_side_question = 41;

tfields hole_fields(toperation_values& v) {
  using namespace field;
  tmilling_parameters& p = v.p;
  return with_tool({choice(p.narco, {{100, 2}, {101, 3}, {102, 4}}),
                    choice(p.helice, {{103, true}, {104, false}}),
                    {105, check(p.fundo)},
                    {106, check(p.desbas)},
                    {coolant, check(p.refr)},
                    choice(p.tcomp, {{without, cp_sem}, {left, cp_esq}, {right, cp_dir}}),
                    {113, check(p.macro_cmp_geo, {114, 115, 116})},
                    choice(p.tcompa, {{114, cp_sem}, {115, cp_igual}, {116, cp_inv}}),
                    {macro_planes, length(v.top), length(v.bottom)},
                    {side_step, length(p.passe, {0.001, 100})},
                    {lead_radius, length(p.raioes, {0, any_length.maximum})},
                    {124, length(p.profile_allowance, {-100, 100})},
                    {125, angle(p.angdes)},
                    choice(p.sentho, {{counter_clockwise, false}, {clockwise, true}}),
                    {130, check(p.ramp_entry)},
                    {ramp_angle, angle(p.angram, ramp_angles)}},
                   p, 0, {descent_feed, ramp_feed, entry_feed, standard_feed, free_feed});
}
const tdata_form<toperation_values> form("FREFURO", 2105, hole_fields, {library_button});

void defaults(tdefault_link link, tmilling_config& d, toperation_values& v) {
  macro_defaults(link, d, v);
  link(d.narco, v.p.narco);
  link(d.helice, v.p.helice);
  link(d.fundo, v.p.fundo);
  link(d.desbas, v.p.desbas);
  link(d.passe, v.p.passe);
  link(d.sobre, v.p.profile_allowance);
  link(d.sentho, v.p.sentho);
  link(d.rampa, v.p.ramp_entry);
  link(d.angram, v.p.angram);
}

void reopen(const tdrawing_object&, toperation_values& v) { v.bottom = v.p.milled_hole_bottom; }

void follow(tdialog& dialog, const toperation_values&, int clicked) {
  if (clicked == counter_clockwise) dialog.check(left, true);
  if (clicked == clockwise) dialog.check(right, true);
}

tverdict check(tui& ui, const toperation_values& v) {
  const tmilling_parameters& p = v.p;
  if (const tverdict refusal = check_planes(v, macro_planes)) return refusal;
  if (p.tcomp != cp_sem && p.raioes != 0 && p.diam / 2 >= p.raioes)
    return trefusal{fault::tool_larger_than_lead, lead_radius};
  if (const tverdict refusal = p.desbas ? check_side_step(ui, p, side_step) : tverdict{}) return refusal;
  if (p.tcomp == cp_sem) return unless_agreed(ui, without_compensation_question, without);
  const bool outside = p.sentho == (p.tcomp == cp_esq);
  return outside ? unless_agreed(ui, wrong_side_question, p.sentho ? left : right) : tverdict{};
}

void complete(toperation_values& v) {
  set_compensation_value(v.p);
  v.p.contour_side = v.p.sentho ? -1 : 1;
}

const toperation hole{.kind = uf_macro_furo,
                      .form = form,
                      .coolant = coolant,
                      .ramp_angle = ramp_angle,
                      .half_diameter = side_step,
                      .defaults = defaults,
                      .reopen = reopen,
                      .follow = follow,
                      .check = check,
                      .complete = complete};
const tcommands commands{{3006, [](tmain_window& main) {
                            run_macro_operation(main, hole, {milled_hole_macro, holes_to_mill});
                          }}};

}  // namespace
}  // namespace kv
