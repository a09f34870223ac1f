// A shoulder and a groove, drawn from a few numbers.
#include "drawing/display/graphics_device.hpp"
#include "shell/lathe/operation.hpp"
#include "shell/machinings/outcome.hpp"
#include "shell/verification/dialog_picks.hpp"

namespace kv {
namespace {

using namespace field;

tfields shoulder_fields(tlathe_config& d) {
  return {{100, x(d.mpin), y(d.mrin)}, {102, length(d.mrcin)}, {103, x(d.mpfi), y(d.mrfi)},
          {105, length(d.mrcfi)},      {106, y(d.mrsa)},       {107, length(d.mrcsa)}};
}
const tdata_form<tlathe_config> shoulder_form("TORMACPERF", 2205, shoulder_fields, {500, 503});

tfields groove_fields(tlathe_config& d) {
  return {{100, x(d.mpin), length(d.mlar, lengths_above_0)},
          {102, length(d.mrcin)},
          {103, y(d.mrin), y(d.mrfi)},
          {105, length(d.mrcfi)}};
}
const tdata_form<tlathe_config> groove_form("TORMACSANG", 2210, groove_fields);

void show(tmain_window& main, const tlathe_result& result) {
  main.drawing().invalidate_view();
  show_outcome(main, result.error);
}

void draw_shoulder(tmain_window& main, const tcommand_call& call) {
  tlathe_config& d = main.state<tlathe_config>();
  if (shoulder_form.run(main.ui(), main.units(), d, point_picking(main, call.id)) != button_ok) return;
  show(main,
       lathe_profile_macro(main.drawing(), {{d.mpin, d.mrin}, d.mrcin, {d.mpfi, d.mrfi}, d.mrcfi, d.mrsa, d.mrcsa}));
}

void draw_groove(tmain_window& main) {
  tlathe_config& d = main.state<tlathe_config>();
  if (groove_form.run(main.ui(), main.units(), d) != button_ok) return;
  show(main, lathe_grooving_macro(main.drawing(), {d.mpin, d.mlar, d.mrcin, d.mrin, d.mrfi, d.mrcfi}));
}

const tcommands commands{{lathe_commands + ctm_perfil, draw_shoulder}, {lathe_commands + ctm_sang, draw_groove}};

}  // namespace
}  // namespace kv
