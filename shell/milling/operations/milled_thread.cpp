// Threads that are milled, inside or outside of a circle.
#include "shell/faults.hpp"
#include "shell/milling/operations/macro_course.hpp"

namespace kv {
namespace {

enum { flank_angle = 111, thread_depth, lead_radius = 123, coolant = 127 };

tfields thread_fields(toperation_values& v) {
  using namespace field;
  using enum tthread_form;
  constexpr trange not_negative{0, any_length.maximum};
  tmilling_parameters& p = v.p;
  return with_plain_tool({choice(p.rosca_interna, {{100, true}, {101, false}}),
                          choice(p.rosca_direita, {{102, 1}, {103, -1}}),
                          {107, whole(p.rosca_entradas, {1, 20})},
                          {108, length(p.prof, {0.01, 100})},
                          choice(v.thread_form, {{104, sixty}, {105, fifty_five}, {106, other}}),
                          {flank_angle, angle(p.rosca_ang_filete, {0, 120})},
                          {thread_depth, length(p.rosca_prof_filete, {0, 1000})},
                          {113, angle(p.rosca_conic, {-60, 60})},
                          {macro_planes, length(v.top), length(v.bottom)},
                          {122, length(p.rosca_folga, not_negative)},
                          {lead_radius, length(p.raioes, not_negative)},
                          {124, length(p.rosca_comprimento, {0, 100})},
                          {125, whole(p.rosca_passadas, {1, 100})},
                          {126, angle(p.angdes)},
                          {coolant, check(p.refr)},
                          {130, check(p.macro_cmp_geo, {131, 132, 133})},
                          choice(p.tcompa, {{131, cp_sem}, {132, cp_igual}, {133, cp_inv}})},
                         p, 0, {descent_feed, entry_feed, standard_feed, free_feed});
}
const tdata_form<toperation_values> form("FREROSCA", 2105, thread_fields, {library_button});

tthread_form form_of(const tmilling_parameters& p) {
  if (p.rosca_ang_filete != 0) return tthread_form::other;
  return p.rosca_60 ? tthread_form::sixty : tthread_form::fifty_five;
}

void put_form(toperation_values& v) {
  v.p.rosca_60 = v.thread_form == tthread_form::sixty;
  if (v.thread_form != tthread_form::other) v.p.rosca_ang_filete = v.p.rosca_prof_filete = 0;
}

void defaults(tdefault_link link, tmilling_config& d, toperation_values& v) {
  if (link.to_default) put_form(v);
  macro_defaults(link, d, v);
  link(d.rosca_interna, v.p.rosca_interna);
  link(d.rosca_entradas, v.p.rosca_entradas);
  link(d.rosca_passo, v.p.prof);
  link(d.rosca_60, v.p.rosca_60);
  link(d.rosca_ang_filete, v.p.rosca_ang_filete);
  link(d.rosca_prof_filete, v.p.rosca_prof_filete);
  link(d.rosca_conic, v.p.rosca_conic);
  link(d.rosca_folga, v.p.rosca_folga);
  link(d.rosca_comprimento, v.p.rosca_comprimento);
  link(d.rosca_passadas, v.p.rosca_passadas);
  if (link.to_default) {
    d.rosca_direita = v.p.rosca_direita > 0;
  } else {
    v.p.rosca_direita = d.rosca_direita ? 1 : -1;
    v.thread_form = form_of(v.p);
  }
}

void reopen(const tdrawing_object&, toperation_values& v) {
  v.bottom = v.p.angram;
  v.thread_form = form_of(v.p);
}

void follow(tdialog&, const toperation_values&, int) {}

tverdict check(tui&, const toperation_values& v) {
  const tmilling_parameters& p = v.p;
  if (const tverdict refusal = check_planes(v, macro_planes)) return refusal;
  if (p.diam / 2 >= p.raioes) return trefusal{fault::tool_larger_than_lead, lead_radius};
  if (v.thread_form != tthread_form::other) return {};
  if (p.rosca_ang_filete <= 0) return trefusal{fault::value_out_of_range, flank_angle};
  if (p.rosca_prof_filete <= 0) return trefusal{fault::value_out_of_range, thread_depth};
  return {};
}

const toperation thread{.kind = uf_macro_rosca,
                        .form = form,
                        .coolant = coolant,
                        .defaults = defaults,
                        .reopen = reopen,
                        .follow = follow,
                        .check = check,
                        .complete = put_form};
const tcommands commands{{3007, [](tmain_window& main) {
                            run_macro_operation(main, thread, {thread_milling_macro, threads_to_mill});
                          }}};

}  // namespace
}  // namespace kv
