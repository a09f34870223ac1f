// Loose elements become contours: one from a click (to_ordem), or all that are selected.
#include "common/dialogs/data_form.hpp"
#include "drawing/contours/chaining.hpp"
#include "drawing/faults.hpp"
#include "drawing/screen/screen_window.hpp"
#include "shell/construction/construction.hpp"
#include "shell/construction/picking.hpp"
#include "shell/contours/point_order.hpp"
#include "shell/settings/environment_config.hpp"
#include "shell/settings/input_config.hpp"
#include "shell/window/commands.hpp"

namespace kv {
namespace {

tchaining chaining_of(tmain_window& main, bool merge) { return {main.state<tenvironment_config>().err_ord, merge}; }

void order_from(tmain_window& main, const tpick_entry& pick, const tpoint& click) {
  const tipo_elem_traj kind = pick.element.kind();
  const bool selected = is_element_selected(pick.element);
  if (kind == trpon || kind == trcir)
    return selected ? order_points(main, kind == trpon, click) : main.show_error(fault::no_circles_selected);
  const tchaining chaining = chaining_of(main, main.state<tconstruction>().ordering_question);
  main.show_error(follow_contour(main.drawing(), pick.element_index, click, selected, chaining).error);
}

void order_pick(tmain_window& main, const tmouse& mouse) {
  tgraphics_device& drawing = main.drawing();
  const tpoint click = click_point(main, mouse.at);
  if (!drawing.pick_elements(click, {.only = &drawing.construction(), .identities = drawing.shown_identities})) return;
  order_from(main, drawing.picked_element(1), click);
  const bool repeated = main.state<tconstruction>().previous_mode == to_ordem;
  if (command_mode(main) == to_ordem && !repeated) cancel_command_step(main, true);
}

void end_repetition(tmain_window& main, tmode_end) {
  ttipo_operacao& repeated = main.state<tconstruction>().previous_mode;
  if (repeated == to_ordem) repeated = to_nulo;
}

tfields automatic_fields(tinput_config& v) {
  using namespace field;
  return {choice(v.ordauthor, {{101, true}, {102, false}}),
          choice(v.ordautdir, {{105, true}, {106, false}}),
          choice(v.ordautaci, {{110, true}, {111, false}}),
          {115, check(v.ordautoti)},
          {116, check(v.ordautana)},
          {117, check(v.ordautanf)}};
}
const tdata_form<tinput_config> automatic_form("ORDENA_AUTO", 129, automatic_fields);

// In the paths behind that many objects.
void tell_of_gaps(tmain_window& main, int objects) {
  constexpr int ends_lie_apart = 497;
  const tdocument& drawing = main.drawing();
  std::vector<const tdrawing_object*> paths;
  for (int i = objects + 1; i <= drawing.object_count(); ++i) paths.push_back(drawing.object_at(i));
  const int ends = count_ends_apart(paths, main.state<tenvironment_config>().err_ord, widest_err_ord);
  if (ends == 0) return;
  main.ui().errors.set_error_number(ends);
  main.show_warning(ends_lie_apart);
}

int chain_selected(tmain_window& main, const tinput_config& input) {
  const tbusy_cursor busy(main.screen());
  bool turns_back = false;
  const int error = chain_all_contours(main.drawing(), chaining_of(main, input.ordautoti),
                                       {.orient_closed = input.ordautana,
                                        .orient_open = input.ordautanf,
                                        .counter_clockwise = input.ordauthor,
                                        .prefer_x_up = input.ordautdir,
                                        .prefer_y_up = input.ordautaci},
                                       &turns_back);
  return error == 0 && turns_back ? fault::contour_turns_back : error;
}

void order_automatically(tmain_window& main) {
  tinput_config& input = main.state<tinput_config>();
  if (automatic_form.run(main.ui(), main.units(), input) != button_ok) return;
  cancel_construction(main);
  const int before = main.drawing().object_count();
  main.show_error(chain_selected(main, input));
  tell_of_gaps(main, before);
}

const tcommands commands{{2069, order_automatically}};
const tmouse_modes modes{{.mode = to_ordem,
                          .cursor = 110,
                          .click = order_pick,
                          .right_click = leave_construction_mode,
                          .leave = end_repetition}};

}  // namespace
}  // namespace kv
