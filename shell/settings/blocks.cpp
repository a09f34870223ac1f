// The tables of the settings that the main program has from the start.
#include "common/text/format.hpp"
#include "drawing/screen/screen_window.hpp"
#include "drawing/text/dimension.hpp"
#include "shell/settings/environment_config.hpp"
#include "shell/settings/printing.hpp"
#include "shell/settings/recent_files.hpp"
#include "shell/settings/settings_table.hpp"
#include "shell/settings/text_config.hpp"

namespace kv {

namespace {
using namespace stored;

tstored_values environment_values(tenvironment_config& v) {
  constexpr tlimits decimals{1, 9};
  return {
      whole("n_arq", v.n_arq, {1, most_recent_files}),
      flag("fimdecomando", v.fimdecomando),
      flag("continuo", v.continuo),
      real("err_ord", v.err_ord),
      real("desvio", v.desvio),
      whole("linear", v.linear, {tl_mm, tl_pes}),
      whole("frac_mm", v.frac_mm, decimals),
      whole("frac_pol", v.frac_pol, decimals),
      whole("frac_pes", v.frac_pes, decimals),
      whole("angular", v.angular, {ta_deg, ta_gra}),
      whole("frac_grau", v.frac_grau, decimals),
      whole("frac_rad", v.frac_rad, decimals),
      whole("frac_gra", v.frac_gra, decimals),
      whole("vcorte", v.vcorte, {tv_m, tv_pes}),
      whole("frac_vcm", v.frac_vcm, decimals),
      whole("frac_vcpes", v.frac_vcpes, decimals),
      flag("backup", v.backup),
      flag("auto", v.autosave),
      whole("intervalo", v.intervalo, {1, 60}),
      text("texto", v.texto),
      text("cota", v.cota),
      flag("copia_nivel", v.copia_nivel),
  };
}
const tsettings_block environment_block("Ambiente", environment_values);

tstored_values dimension_values(tdim_settings& v) {
  return {
      flag("zero_lin", v.zero_lin),    flag("zero_ang", v.zero_ang),    flag("gms", v.gms),
      whole("n_lin", v.n_lin, {0, 9}), whole("n_ang", v.n_ang, {0, 9}), real("altura", v.altura),
      real("folga", v.folga),          real("escala", v.escala),        real("afast", v.afast),
      real("prolong", v.prolong),      real("propor", v.propor),        real("comprim", v.comprim),
  };
}
const tsettings_block dimension_block("Cotas", dimension_values);

tstored_values text_values(ttext_config& v) {
  return {
      text("frase", v.frase, 59),
      real("ptrefx", v.ptrefx),
      real("ptrefy", v.ptrefy),
      flag("constr", v.constr),
      flag("linear", v.linear),
      flag("revers", v.revers),
      whole("posih", v.posih, {-1, 1}),
      whole("posiv", v.posiv, {-1, 1}),
      real("posis", v.posis),
      real("posii", v.posii),
      real("altura", v.altura),
      real("angulo", v.angulo),
      real("raio", v.raio),
  };
}
const tsettings_block text_block("Texto", text_values);

const tsettings_block lighting_block("Iluminacao", [](tmain_window& main) {
  tlighting& v = main.screen().lighting;
  return tstored_values{
      real("vetx", v.direction.x), real("vety", v.direction.y), real("vetz", v.direction.z), real("ambi", v.ambient),
      real("difu", v.diffuse),     real("espe", v.specular),    real("brilho", v.shininess),
  };
});

const tsettings_block screen_block("Tela", [](tmain_window& main) {
  tstored_values values{real("fatx", main.screen().pixels_per_mm_x), real("faty", main.screen().pixels_per_mm_y)};
  for (int role = back_c; role <= trjass_c; ++role) {
    values.push_back(whole("tela" + int_to_str(role), main.drawing().colours[role]));
    values.push_back(whole("impr" + int_to_str(role), printing_of(main).colours[role]));
  }
  return values;
});

}  // namespace

}  // namespace kv
