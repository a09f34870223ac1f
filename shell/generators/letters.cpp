// A text that is milled along its strokes.
#include "cam/milling/milling_config.hpp"
#include "common/dialogs/data_form.hpp"
#include "drawing/display/graphics_device.hpp"
#include "drawing/text/engraving.hpp"
#include "shell/milling/library/library_dialog.hpp"
#include "shell/settings/configuration.hpp"
#include "shell/settings/text_config.hpp"
#include "shell/window/commands.hpp"

namespace kv {
namespace {

struct tletters {
  std::string name, tool_name;
  ttext_config text;
  tmilling_parameters milling;
};

tfields letter_fields(tletters& v) {
  using namespace field;
  constexpr trange positive{0.001, any_length.maximum}, numbers{1, 99}, feeds{1, 9900};
  ttext_config& t = v.text;
  tmilling_parameters& m = v.milling;
  return {{100, text(v.name, tdrawing_object::longest_name)},
          {101, text(t.frase, 60)},
          {102, length(t.altura, positive)},
          {103, length(t.posis), length(t.posii)},
          {105, x(t.ptrefx), y(t.ptrefy)},
          {107, angle(t.angulo)},
          {108, length(t.raio, positive)},
          choice(t.linear, {{115, true}, {116, false}}),
          {118, check(t.revers)},
          {119, check(t.constr)},
          choice(t.posih, {{120, -1}, {121, 0}, {122, 1}}),
          choice(t.posiv, {{123, -1}, {124, 0}, {125, 1}}),
          {130, whole(m.nferr, numbers), whole(m.ncomp, numbers)},
          {132, text(v.tool_name, 28)},
          {133, whole(m.rotac, {0, 65535})},
          {137, check(m.rotinv)},
          {134, length(m.diam, {0, 1000})},
          {135, length(m.raiopo, {0, 100})},
          {136, length(m.prof, {0.001, 1000})},
          {140, length(m.avan2, feeds, 1)},
          {141, length(m.avan1, feeds, 1)}};
}
const tdata_form<tletters> letters_form("LETRAS", 153, letter_fields, {library_button});

class tletters_dialog : public tdata_dialog {
 public:
  tletters_dialog(tmain_window& main, tletters& letters)
      : tdata_dialog(main.ui(), main.units(), letter_fields(letters), letters_form.help_context),
        main_(main),
        letters_(letters) {}

  bool notice(tdialog& dialog, int id, tnotice what) override {
    if (id == library_button && what == tnotice::clicked)
      if (const auto tool = choose_mill_tool(main_, {tff_fresa})) take(*tool);
    return tdata_dialog::notice(dialog, id, what);
  }

 private:
  void take(const tmill_tool& tool) {
    tmilling_parameters& m = letters_.milling;
    letters_.tool_name = tool.data.name.view();
    m.nferr = tool.data.tool_number;
    m.ncomp = tool.data.offset_number;
    m.rotinv = tool.data.reverse;
    m.diam = tool.data.diameter;
    m.raiopo = static_cast<float>(tool.data.corner_radius);
    m.rotac = tool.cutting.spindle_speed;
    m.prof = tool.cutting.depth_per_pass;
    m.avan2 = tool.cutting.feed_descent;
    m.avan1 = tool.cutting.feed_standard;
    for (const int control : {130, 132, 133, 134, 135, 136, 137, 140, 141}) show_dialog_field(control);
  }

  tmain_window& main_;
  tletters& letters_;
};

ttext_place place_of(const ttext_config& text) {
  constexpr th_align across[]{th_align::left, th_align::centre, th_align::right};
  constexpr tv_align upwards[]{tv_align::baseline, tv_align::middle, tv_align::top};
  return {.position = {text.ptrefx, text.ptrefy},
          .height = text.altura,
          .angle = text.angulo,
          .radius = text.raio,
          .on_arc = !text.linear,
          .mirrored = text.revers,
          .h_align = across[sign_tol(text.posih) + 1],
          .v_align = upwards[sign_tol(text.posiv) + 1]};
}

int engrave(tmain_window& main, tletters& letters) {
  if (letters.text.frase.empty()) return geo_fault::impossible_construction;
  const ttext_config& text = main.state<ttext_config>() = letters.text;
  tmilling_parameters& milling = letters.milling;
  milling.vcomp = milling.tcomp == cp_sem ? 0 : static_cast<float>(milling.diam / 2);
  main.drawing().invalidate_view();
  return create_engraving_text(
      main.drawing(), main.state<tdrawing_fonts>().text,
      {letters.name, text.frase, place_of(text), text.posis, text.posii, text.constr, milling.block()});
}

void letters_command(tmain_window& main) {
  tgraphics_device& drawing = main.drawing();
  const auto numbers_given = drawing.counters.machining;
  tletters letters{.name = drawing.make_object_name(tt_usin),
                   .text = main.state<ttext_config>(),
                   .milling = load_milling_defaults(main.state<tmilling_config>())};
  letters.tool_name = letters.milling.tool_name.view();
  tletters_dialog dialog(main, letters);
  if (main.ui().run_dialog(letters_form.name(), dialog) != button_ok) {
    drawing.counters.machining = numbers_given;
    return;
  }
  letters.milling.tool_name = std::string_view(letters.tool_name);
  const int error = engrave(main, letters);
  store_milling_defaults(main.state<tmilling_config>(), letters.milling);
  if (error != 0) return main.show_error(error);
  drawing.zoom_all();
  show_view_scale(main);
}

const tcommands commands{{2060, letters_command}};

}  // namespace
}  // namespace kv
