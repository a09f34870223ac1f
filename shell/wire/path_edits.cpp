// Changes of a path before it gets its technology: stop points, and the taper of single elements.
#include "cam/faults.hpp"
#include "cam/wire/stop_points.hpp"
#include "cam/wire/taper_edits.hpp"
#include "cam/wire/taper_image.hpp"
#include "common/dialogs/data_form.hpp"
#include "common/dialogs/standard_buttons.hpp"
#include "drawing/display/graphics_device.hpp"
#include "shell/construction/construction.hpp"
#include "shell/construction/picking.hpp"
#include "shell/window/commands.hpp"
#include "shell/window/selected_objects.hpp"
#include "shell/wire/wire_commands.hpp"

namespace kv {

namespace {

constexpr int extract_path_command = 4015;

using namespace field;

tfields stop_fields(tedm_config& v) {
  return {{100, x(v.ptpar.x), y(v.ptpar.y)},
          {102, length(v.disfim, not_negative)},
          choice(v.coord, {{110, true}, {111, false}})};
}
tfields taper_fields(tedm_config& v) {
  return {{100, angle(v.anginc, taper_angles)}, {101, check(v.conant)}, {102, check(v.conpos)}};
}
tfields radius_fields(tedm_config& v) { return {{100, length(v.raioin, {0.001, 10000})}}; }

const tdata_form<tedm_config> stop_form("FIOPONMSE", 2005, stop_fields, {button_mouse});
const tdata_form<tedm_config> constant_form("FIOANGSRC", 2004, taper_fields);
const tdata_form<tedm_config> variable_form("FIOANGSRV", 2004, taper_fields);
const tdata_form<tedm_config> conic_form("FIOANGARC", 2004, taper_fields);
const tdata_form<tedm_config> radius_form("FIORAIO", 2004, radius_fields);

void show_outcome(tmain_window& main, int error) {
  main.drawing().invalidate_view();
  main.show_error(error);
}

// The nearest element of the first two selected paths and their second objects.
std::optional<tpick_entry> pick_on_path(tmain_window& main, const tmouse& mouse) {
  tgraphics_device& drawing = main.drawing();
  const auto [first, second] = find_selected_objects(main, {tt_usi1});
  std::optional<tpick_entry> nearest;
  for (tdrawing_object* path : {first, second}) {
    if (!path) continue;
    for (tdrawing_object* object : {path, path->derived_link()}) {
      if (!object || !drawing.pick_elements(click_point(main, mouse.at), {.only = object})) continue;
      const tpick_entry pick = drawing.picked_element(1);
      if (!nearest || is_shorter(pick.distance, nearest->distance)) nearest = pick;
    }
  }
  return nearest;
}

// --- stop points

tpoint snapped(const tpick_entry& pick, tmodificador snap) {
  if (snap == mod_pcentro || snap == mod_medio) return element_midpoint(pick.element);
  if (snap != mod_pfinal) return pick.point;
  const tpoint start = element_start_point(pick.element), end = element_end_point(pick.element);
  return is_shorter(point_distance(pick.point, start), point_distance(pick.point, end)) ? start : end;
}

void stop_at_click(tmain_window& main, const tmouse& mouse) {
  const auto pick = pick_on_path(main, mouse);
  if (!pick) return;
  const tpoint point = snapped(*pick, construction_engine(main).modifier);
  show_outcome(main, edm_stop_point(main.drawing(), *pick->object, pick->element_index, point));
}

void set_stop_point(tmain_window& main, const tcommand_call& call) {
  tgraphics_device& drawing = main.drawing();
  const auto paths = selected_wire_paths(main, {tt_usi1});
  if (paths.empty()) return;
  tdrawing_object& path = *paths.front();
  if (call.shift) return show_outcome(main, remove_stop_points(drawing, path));

  tedm_config v = main.state<tedm_config>();
  const int answer = stop_form.run(main.ui(), main.units(), v);
  if (answer == button_mouse) set_command_mode(main, to_para);
  if (answer != button_ok) return;
  main.state<tedm_config>() = v;
  if (!v.coord) return show_outcome(main, edm_stop_point_before_end(drawing, path, v.disfim));
  const bool found = drawing.pick_elements(v.ptpar, {.only = &path, .use_3d = false});
  show_outcome(main, found ? edm_stop_point(drawing, path, drawing.picked_element(1).element_index, v.ptpar)
                           : fault::point_off_element);
}

// --- tapers

int edit_taper(tdocument& drawing, ttipo_operacao mode, const tpick_entry& pick, const tedm_config& v) {
  const ttaper_change change{v.anginc, v.conant, v.conpos};
  switch (mode) {
    case to_incsr:
      return edm_set_segment_taper(drawing, *pick.object, pick.element_index, change);
    case to_incex:
      return edm_set_segment_taper(drawing, *pick.object, pick.element_index, change, pick.point);
    case to_conic:
      return edm_set_element_taper(drawing, *pick.object, pick.element_index, change);
    case to_isor:
      return edm_reedit_element(drawing, *pick.object, pick.element_index);
    default:
      return edm_edit_element(drawing, *pick.object, pick.element_index, v.raioin);
  }
}

void edit_taper_at_click(tmain_window& main, const tmouse& mouse) {
  if (const auto pick = pick_on_path(main, mouse))
    show_outcome(main, edit_taper(main.drawing(), command_mode(main), *pick, main.state<tedm_config>()));
}

auto enters(ttipo_operacao mode, const tdata_form<tedm_config>* form = nullptr) {
  return [mode, form](tmain_window& main) {
    if (!form || form->run(main.ui(), main.units(), main.state<tedm_config>()) == button_ok)
      set_command_mode(main, mode);
  };
}

void extract_images(tmain_window& main) {
  for (const tdrawing_object* path : selected_wire_paths(main, {tt_usi1, tt_usi2aux, tt_usin})) {
    if (tedm_op_params::from(path->parameters).kind != ue_inclin || !path->derived_link()) continue;
    if (const tdrawing_object* contour = extract_image_contour(main.drawing(), *path->derived_link()))
      main.drawing().draw_object_elements(*contour);
  }
}

const tcommands commands{{command_of(ce_stop), set_stop_point},
                         {command_of(ce_srconst), enters(to_incsr, &constant_form)},
                         {command_of(ce_extrem), enters(to_incex, &variable_form)},
                         {command_of(ce_conica), enters(to_conic, &conic_form)},
                         {command_of(ce_isoraio), enters(to_isor)},
                         {command_of(ce_raiocon), enters(to_raioi, &radius_form)},
                         {extract_path_command, extract_images}};

const tmouse_modes modes{
    {.mode = to_para, .cursor = 116, .click = stop_at_click, .right_click = leave_construction_mode},
    {.mode = to_incsr, .cursor = 119, .click = edit_taper_at_click},
    {.mode = to_incex, .cursor = 120, .click = edit_taper_at_click},
    {.mode = to_conic, .cursor = 121, .click = edit_taper_at_click},
    {.mode = to_isor, .cursor = 122, .click = edit_taper_at_click},
    {.mode = to_raioi, .cursor = 123, .click = edit_taper_at_click}};

}  // namespace

}  // namespace kv
