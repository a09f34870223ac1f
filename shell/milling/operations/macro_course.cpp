#include "shell/milling/operations/macro_course.hpp"

#include "drawing/screen/screen_window.hpp"
#include "drawing/view/marking.hpp"
#include "shell/machinings/outcome.hpp"
#include "shell/settings/environment_config.hpp"

namespace kv {

namespace {

tmacro_result build(tmain_window& main, tmacro macro, const toperation_values& v, tdrawing_object* remake) {
  tgraphics_device& drawing = main.drawing();
  const tbusy_cursor busy(main.screen());
  const std::int32_t replaced = remake ? remake->id() : 0;
  tmacro_result result =
      macro(drawing, {v.p, v.top, v.bottom, v.p.colour, main.state<tenvironment_config>().desvio, remake});
  if (result.paths.empty()) return result;
  if (replaced == 0) deselect_objects_of_types(drawing, {tt_cons});
  else if (const int error = take_places(main, replaced, std::array{result.paths.front()->id()}); result.error == 0)
    result.error = error;
  drawing.invalidate_view();
  return result;
}

// The second compensation of a macro is none, the same or the inverse. A side there is the tool's own after the
// generator's exchange, or what a profile has left in the defaults.
bool has_side_as_second(const tmilling_parameters& p) { return p.tcompa == cp_esq || p.tcompa == cp_dir; }

}  // namespace

void run_macro_operation(tmain_window& main, const toperation& operation, tmacro macro) {
  const std::vector<tdrawing_object*> selected = selected_for(main, operation, false);
  tdrawing_object* remake = selected.size() == 1 ? selected.front() : nullptr;
  toperation_values values = remake ? values_of(main, operation, *remake) : new_values(main, operation);
  if (remake && values.p.macro_cmp_geo && has_side_as_second(values.p)) undo_compensation_exchange(values.p);
  if (has_side_as_second(values.p)) values.p.tcompa = cp_sem;
  if (run_operation_dialog(main, operation, values, 0) != button_ok) return;
  operation.complete(values);
  const tmacro_result result = build(main, macro, values, remake);
  show_outcome(main, result.error, result.warning);
}

void macro_defaults(tdefault_link link, tmilling_config& d, toperation_values& v) {
  link(d.pla1x, v.top);
  link(d.pla1y, v.bottom);
  link(d.cor5, v.p.colour);
  link(d.raioes, v.p.raioes);
  link(d.angpar, v.p.angdes);
  link(d.cmp_geo, v.p.macro_cmp_geo);
}

}  // namespace kv
