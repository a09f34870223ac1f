// Profile, inclined cut, pocket and two profiles: from the selected contours through a dialog to a path.
#include "cam/preparation/tangency.hpp"
#include "common/dialogs/data_form.hpp"
#include "common/dialogs/message_box.hpp"
#include "common/dialogs/standard_buttons.hpp"
#include "drawing/display/graphics_device.hpp"
#include "drawing/document/derived.hpp"
#include "drawing/kernel/closure.hpp"
#include "drawing/view/marking.hpp"
#include "platform/base/faults.hpp"
#include "shell/faults.hpp"
#include "shell/path_picks/tie_pick.hpp"
#include "shell/verification/dialog_picks.hpp"
#include "shell/window/commands.hpp"
#include "shell/window/selected_objects.hpp"
#include "shell/wire/wire_commands.hpp"

#include <cmath>

namespace kv {

namespace {

constexpr int correct_arcs_question = 21, no_simple_loop_question = 749, vertical_reverse_question = 751;
constexpr int arcs_not_corrected = 421;

// They outlast a pick in the drawing.
struct twire_entries : tedm_config {
  std::string name;
  bool open = false;
};

using namespace field;

tchoice_binding entry_style(twire_entries& v, int first) {
  return choice(v.entra, {{first, te_gota}, {first + 1, te_meiagota}, {first + 2, te_em_u}});
}

tfields profile_fields(twire_entries& v) {
  return {{100, x(v.ptent.x), y(v.ptent.y)},
          {102, x(v.ptsai.x), y(v.ptsai.y)},
          {104, length(v.planos), length(v.planoi)},
          {106, length(v.raioes, not_negative)},
          {107, text(v.name)},
          {108, check(v.open, {102, 502})},
          {109, check(v.otim)},
          entry_style(v, 115)};
}

tfields two_profiles_fields(twire_entries& v) {
  return {{100, x(v.ptent.x), y(v.ptent.y)},
          {102, length(v.delte.x), length(v.delte.y)},
          {104, x(v.ptsai.x), y(v.ptsai.y)},
          {106, length(v.delts.x), length(v.delts.y)},
          {108, length(v.raioes, not_negative)},
          {109, length(v.desvio, {0.00001, 10})},
          {110, text(v.name)},
          {111, check(v.open, {104, 504, 106})},
          {112, check(v.otim)},
          {113, check(v.supnom)},
          {114, check(v.accept_arcs)},
          {115, check(v.vertical_reverse)},
          entry_style(v, 116),
          {119, length(v.altefe, effective_heights)}};
}

tfields pocket_fields(twire_entries& v) {
  return {{100, x(v.ptent.x), y(v.ptent.y)},
          {102, length(v.diam, pocket_offsets)},
          {103, length(v.passe, pocket_steps)},
          {104, length(v.sobrei, over_materials)},
          {105, length(v.sobrea, over_materials)},
          {106, length(v.planos), length(v.planoi)},
          {108, text(v.name)}};
}

tfields inclined_fields(twire_entries& v) {
  return {{100, x(v.ptent.x), y(v.ptent.y)},
          {102, x(v.ptsai.x), y(v.ptsai.y)},
          {104, length(v.raioes, not_negative)},
          {105, length(v.plincn), length(v.plinci)},
          {110, length(v.altefe, effective_heights)},
          {109, angle(v.anginc, taper_angles)},
          {107, text(v.name)},
          {111, check(v.open, {102, 502})},
          {112, check(v.otim)},
          entry_style(v, 115)};
}

tfields correction_fields(tedm_config& v) {
  return {{100, length(v.raioco, {0.001, 50})},
          {101, length(v.cmpmin, {0.001, 100})},
          {102, check(v.precis)},
          {103, check(v.adicrc)}};
}

const tdata_form<twire_entries> profile_form("FIO2D", 2000, profile_fields, {500});
const tdata_form<twire_entries> two_profiles_form("FIO2PER", 2001, two_profiles_fields, {500});
const tdata_form<twire_entries> pocket_form("FIOPOCK", 2002, pocket_fields, {500});
const tdata_form<twire_entries> inclined_form("FIOINCLIN", 2003, inclined_fields, {500});
const tdata_form<tedm_config> correction_form("FIOCORRARCO", 2003, correction_fields);

bool agrees(tmain_window& main, int question) {
  return message_box(main.ui(), question, mb_yes_no | mb_question) == button_yes;
}

constexpr int no_simple_loop = -2;

// None when the operator won't go on with a contour that is no simple loop.
std::optional<int> closure_of(tmain_window& main, const tcommand_call& call, const tdrawing_object& contour) {
  const int closure = is_closed_contour(contour, twinding::exact);
  if (closure != no_simple_loop) return closure;
  if (call.parameter != back_from_pick && !agrees(main, no_simple_loop_question)) return {};
  return call.id == command_of(ce_pock) ? closure : 0;
}

// Null unless the operator has pressed OK.
const twire_entries* ask(tmain_window& main, const tcommand_call& call, const tdata_form<twire_entries>& form,
                         int closure) {
  tdocument& drawing = main.drawing();
  twire_entries& entries = main.state<twire_entries>();
  tedm_config& config = main.state<tedm_config>();
  const tcounters counters = drawing.counters;
  if (call.parameter != back_from_pick) entries = {config, drawing.make_object_name(tt_usin), closure == 0};
  const int answer = form.run(main.ui(), main.units(), entries, point_picking(main, call.id));
  if (answer == button_cancel) drawing.counters = counters;
  if (answer == result_picking) std::tie(config.ptent, config.ptsai) = std::pair(entries.ptent, entries.ptsai);
  return answer == button_ok ? &entries : nullptr;
}

void offer_correction(tmain_window& main) {
  tedm_config& v = main.state<tedm_config>();
  if (!agrees(main, correct_arcs_question) || correction_form.run(main.ui(), main.units(), v) != button_ok) return;
  purge_second_marked_construction(main.drawing(), false);
  const bool corrected = correct_nontangent_arcs(main.drawing(), {v.adicrc, v.precis, v.raioco, v.cmpmin});
  main.drawing().invalidate_view();
  if (corrected) run_command(main, {.id = command_of(ce_inclin), .parameter = back_from_pick});
  else main.show_error(arcs_not_corrected);
}

void build(tmain_window& main, const twire_entries& v, tusin_ero kind, int closure, const tselected_pair& contours) {
  main.state<tedm_config>() = v;
  twire_order order = wire_order_of(main, v, kind);
  order.name = v.name;
  tedm_op_params& p = order.parameters;
  p.closure = static_cast<std::int8_t>(closure);
  p.optimize = kind == ue_pock || (v.otim && closure != 0);
  p.threading_point = v.ptent;
  if (kind != ue_pock) p.cut_point = v.open ? v.ptsai : v.ptent;
  if (kind == ue_2perfis) {
    p.threading_offset = v.delte;
    p.cut_offset = v.open ? v.delts : v.delte;
  }
  const twire_result result =
      run_generator(main, [&] { return edm_paths(main.drawing(), order, *contours.first, contours.second); });
  if (result.error == fault::inclined_arc_not_tangent) return offer_correction(main);
  main.show_error(result.error);
  for (const int warning : result.warnings) main.show_warning(warning);
}

int fault_of_planes(const tedm_config& v, tusin_ero kind) {
  if (kind == ue_perfil && v.planos <= v.planoi) return fault::top_not_above_bottom;
  return kind == ue_inclin && sign_tol(v.plincn - v.plinci) == 0 ? fault::equal_heights : 0;
}

auto cuts_one_contour(tusin_ero kind, const tdata_form<twire_entries>& form) {
  return [kind, &form](tmain_window& main, const tcommand_call& call) {
    tdrawing_object* contour = find_selected_objects(main, {tt_traj}).first;
    const std::optional<int> closure = contour ? closure_of(main, call, *contour) : std::nullopt;
    if (!closure) return;
    if (kind == ue_pock && closure == 0) return main.show_error(fault::contour_not_closed);
    const twire_entries* entries = ask(main, call, form, *closure);
    if (!entries) return;
    if (const int error = fault_of_planes(*entries, kind)) return main.show_error(error);
    build(main, *entries, kind, *closure, {contour});
  };
}

void cut_two_profiles(tmain_window& main, const tcommand_call& call) {
  constexpr double least_height = 0.001;
  const tselected_pair contours = find_selected_objects(main, {tt_traj});
  if (!contours.second) return;
  if (is_shorter(std::abs(contours.first->height - contours.second->height), least_height))
    return main.show_error(fault::equal_heights);
  const std::optional<int> closure = closure_of(main, call, *contours.first);
  const std::optional<int> other = closure ? closure_of(main, call, *contours.second) : std::nullopt;
  if (!other) return;
  if (closure != other) return main.show_error(fault::contours_run_differently);
  const twire_entries* entries = ask(main, call, two_profiles_form, *closure);
  if (entries && (!entries->vertical_reverse || agrees(main, vertical_reverse_question)))
    build(main, *entries, ue_2perfis, *closure, contours);
}

void tie_profiles(tmain_window& main, const tcommand_call& call) {
  constexpr double same_height = 0.0005;
  tgraphics_device& drawing = main.drawing();
  auto [higher, lower] = find_selected_objects(main, {tt_traj});
  if (!lower) return;
  const std::string name = tie_object_name(higher->id(), lower->id());
  tdrawing_object* ties = drawing.find_object_by_name(name);
  if (call.shift) {
    if (ties) drawing.delete_object(*ties);
    return drawing.invalidate_view();
  }
  if (higher->height < lower->height) std::swap(higher, lower);
  if (higher->height - lower->height <= same_height) return main.show_error(fault::equal_heights);
  if (!ties && !drawing.create_object(name, tt_amar)) return main.show_error(fault::no_memory);
  set_tie_pair(main, higher->id(), lower->id());
  set_command_mode(main, to_amar1);
}

const tcommands commands{{command_of(ce_perfil), cuts_one_contour(ue_perfil, profile_form)},
                         {command_of(ce_inclin), cuts_one_contour(ue_inclin, inclined_form)},
                         {command_of(ce_pock), cuts_one_contour(ue_pock, pocket_form)},
                         {command_of(ce_2perfis), cut_two_profiles},
                         {command_of(ce_amarra), tie_profiles}};

}  // namespace

}  // namespace kv
