// The macro for holes: a path for each selected circle, and then their technology.
#include "cam/wire/holes_macro.hpp"
#include "common/dialogs/data_form.hpp"
#include "common/dialogs/standard_buttons.hpp"
#include "drawing/display/graphics_device.hpp"
#include "shell/window/commands.hpp"
#include "shell/wire/wire_commands.hpp"

#include <cmath>

namespace kv {

namespace {

constexpr int first_kind_button = 100, hole_word = 44;

tfields holes_fields(tedm_config& v) {
  using namespace field;
  return {choice(v.tipous, {{100, thole_kind::cylindrical}, {101, thole_kind::tapered}, {102, thole_kind::pocket}}),
          choice(v.narco, {{103, 2}, {104, 3}, {105, 4}}),
          {106, length(v.raioes, not_negative)},
          choice(v.entra, {{107, te_gota}, {108, te_meiagota}, {109, te_em_u}}),
          {114, length(v.planos), length(v.planoi)},
          {115, length(v.disfim, not_negative)},
          {116, angle(v.anginc, taper_angles)},
          {117, length(v.plincn), length(v.plinci)},
          {118, length(v.altefe, effective_heights)},
          {119, length(v.disfim, not_negative)},
          {110, length(v.sobrei, over_materials)},
          {111, length(v.sobrea, over_materials)},
          {112, length(v.diam, pocket_offsets), length(v.passe, pocket_steps)},
          {113, length(v.planos), length(v.planoi)},
          {120, angle(v.angpar)},
          choice(v.archor, {{121, true}, {122, false}}),
          {123, length(v.dispar, not_negative)}};
}

const tdata_form<tedm_config> holes_form("FIOMFURO", 2008, holes_fields);

// Shows, and so takes, only the fields of the chosen kind of hole.
class tholes_macro_dialog : public tdata_dialog {
 public:
  using tdata_dialog::tdata_dialog;

  void setup(tdialog& dialog) override {
    tdata_dialog::setup(dialog);
    show_group();
  }
  bool notice(tdialog& dialog, int id, tnotice what) override {
    if (what == tnotice::clicked && id >= first_kind_button && id < first_kind_button + 3) show_group();
    return tdata_dialog::notice(dialog, id, what);
  }

 private:
  void show_group() {
    static const std::vector<int> groups[] = {{134, 135, 114, 115, 201, 202},
                                              {136, 137, 138, 139, 300, 207, 208, 209, 116, 117, 118, 119},
                                              {130, 131, 132, 133, 203, 204, 205, 206, 110, 111, 112, 113}};
    for (const bool shown : {false, true})
      for (int kind = 0; kind < 3; ++kind)
        if (dialog().checked(first_kind_button + kind) == shown)
          for (const int id : groups[kind]) dialog().show(id, shown);
  }
};

void cut_holes(tmain_window& main) {
  tedm_config v = main.state<tedm_config>();
  tholes_macro_dialog dialog(main.ui(), main.units(), holes_fields(v), holes_form.help_context);
  if (main.ui().run_dialog(holes_form.name(), dialog) != button_ok) return;
  if (v.tipous == thole_kind::pocket) v.disfim = 0;
  main.state<tedm_config>() = v;

  const tusin_ero kind = v.tipous == thole_kind::tapered  ? ue_inclin
                         : v.tipous == thole_kind::pocket ? ue_pock
                                                          : ue_perfil;
  tholes_order holes{wire_order_of(main, v, kind), v.narco, v.angpar, v.dispar, v.disfim};
  const double height = holes.order.plane - holes.order.second_plane;
  if ((kind == ue_inclin ? std::abs(height) : height) <= geo_tolerance) return;
  holes.order.name = ui_text(main.ui().texts, hole_word);
  holes.order.parameters.closure = v.archor ? 1 : -1;
  const twire_result result = run_generator(main, [&] { return edm_holes_macro(main.drawing(), holes); });
  main.show_error(result.error);
  for (const int warning : result.warnings) main.show_warning(warning);
  if (result.error != 0) return;
  run_command(main, command_of(ce_tech));
}

const tcommands commands{{command_of(ce_mfuro), cut_holes}};

}  // namespace

}  // namespace kv
