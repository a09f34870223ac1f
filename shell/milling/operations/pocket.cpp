// The pocket: all that lies inside the widest contour and outside the others is cleared.
#include "common/geometry/foundations.hpp"
#include "shell/machinings/outcome.hpp"
#include "shell/milling/operations/contour_course.hpp"

#include <algorithm>

namespace kv {
namespace {

enum {
  entry_point = 101,
  side_step = 105,
  allowance,
  planes,
  coolant = 109,
  ramp_angle = 125,
  any_entry = 166,
  rounding_radius = 171
};
constexpr int one_pocket_question = 495, ring_step_question = 601, no_allowance_question = 748;
constexpr int some_without_section = 453, rounding_too_large = 471;

tfields pocket_fields(toperation_values& v) {
  using namespace field;
  tmilling_parameters& p = v.p;
  return with_tool({{100, text(v.name, 59)},
                    {entry_point, x(p.entry_point.x), y(p.entry_point.y)},
                    {side_step, length(p.passe, {0.001, 100})},
                    {allowance, length(p.profile_allowance, {-100, 100})},
                    {planes, length(v.top), length(v.bottom)},
                    {coolant, check(p.refr)},
                    choice(p.sentho, {{120, false}, {121, true}}),
                    {122, check(p.extref)},
                    {123, check(p.intref)},
                    choice(p.desbco, {{160, false}, {161, true}}),
                    {163, angle(p.angdes)},
                    {165, check(p.sointe)},
                    {any_entry, check(p.ptinde)},
                    {167, check(p.forade)},
                    {124, check(p.ramp_entry)},
                    {ramp_angle, angle(p.angram, ramp_angles)},
                    {168, check(p.Desb_Arred, {rounding_radius, 172})},
                    {rounding_radius, length(p.Raio_Arred, {0, 50})},
                    {172, check(p.Arred_ExtIlha)}},
                   p, 0, {descent_feed, ramp_feed, entry_feed, standard_feed, free_feed});
}
const tdata_form<toperation_values> form("FREPOCK", 2104, pocket_fields, {library_button, 501});

void defaults(tdefault_link link, tmilling_config& d, toperation_values& v) {
  link(d.pla1x, v.top);
  link(d.pla1y, v.bottom);
  link(d.cor4, v.p.colour);
  link(d.ptentx, v.p.entry_point.x);
  link(d.ptenty, v.p.entry_point.y);
  link(d.passe, v.p.passe);
  link(d.sobre, v.p.profile_allowance);
  link(d.sentho, v.p.sentho);
  link(d.extref, v.p.extref);
  link(d.intref, v.p.intref);
  link(d.desbco, v.p.desbco);
  link(d.angdes, v.p.angdes);
  link(d.sointe, v.p.sointe);
  link(d.ptinde, v.p.ptinde);
  link(d.forade, v.p.forade);
  link(d.rampa, v.p.ramp_entry);
  link(d.angram, v.p.angram);
  link(d.Desb_Arred, v.p.Desb_Arred);
  link(d.Raio_Arred, v.p.Raio_Arred);
  link(d.Arred_ExtIlha, v.p.Arred_ExtIlha);
}

void reopen(const tdrawing_object& machining, toperation_values& v) {
  if (!v.p.passes_in_path) take_bottom(machining, v);
}

void follow(tdialog& dialog, const toperation_values& v, int changed) {
  if (changed == entry_point) dialog.check(any_entry, false);
  dialog.enable(planes, !v.sloped);
}

tverdict check_step(tui& ui, const tmilling_parameters& p) {
  if (!p.desbco) return check_side_step(ui, p, side_step);
  const bool too_wide = p.passe > p.diam / 2 - p.raiopo + dialog_tolerance;
  return too_wide ? unless_agreed(ui, ring_step_question, side_step) : tverdict{};
}

tverdict check(tui& ui, const toperation_values& v) {
  const tmilling_parameters& p = v.p;
  if (const tverdict refusal = check_planes_and_corner(v, planes)) return refusal;
  if (const tverdict refusal = check_step(ui, p)) return refusal;
  if (p.profile_allowance == 0 && !agrees(ui, no_allowance_question)) return trefusal{0, allowance};
  if (p.desbco && p.Desb_Arred && 4.0 * p.Raio_Arred + geo_tolerance >= p.passe)
    return trefusal{rounding_too_large, rounding_radius};
  return {};
}

void complete(toperation_values& v) {
  cut_with_tool_centre(v.p);
  v.p.contour_side = 0;
}

bool examine(tmain_window& main, tcontours contours, tcontour_plan& plan) {
  if (plan.edited) return true;
  if (!are_closed(main, contours)) return false;
  plan.all_at_once = contours.size() > 1 && agrees(main.ui(), one_pocket_question);
  const auto sloped = std::ranges::count_if(contours, [&](auto* contour) { return is_sloped(main, *contour); });
  if (!plan.all_at_once && sloped != 0 && sloped != std::ssize(contours)) {
    show_outcome(main, some_without_section);
    return false;
  }
  plan.values.sloped = sloped != 0;
  plan.values.p.extref = plan.values.p.intref = false;
  return true;
}

const toperation pocket{.kind = uf_pock,
                        .form = form,
                        .coolant = coolant,
                        .ramp_angle = ramp_angle,
                        .half_diameter = side_step,
                        .defaults = defaults,
                        .reopen = reopen,
                        .follow = follow,
                        .check = check,
                        .complete = complete};
const tcommands commands{{3005, contour_command({pocket, 4, examine})}};

}  // namespace
}  // namespace kv
