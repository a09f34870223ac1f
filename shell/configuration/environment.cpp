// The work environment: units, tolerances, saving, language.
#include "common/dialogs/data_form.hpp"
#include "shell/settings/configuration.hpp"
#include "shell/settings/environment_config.hpp"
#include "shell/settings/recent_files.hpp"
#include "shell/window/commands.hpp"

namespace kv {

namespace {

struct tenvironment : tenvironment_config {
  tidioma idioma = portugues;
};

tfields environment_fields(tenvironment& v) {
  using namespace field;
  return {
      {101, check(v.continuo)},
      {102, check(v.fimdecomando)},
      {103, real(v.desvio, {0.0001, 0.1}, 3)},
      {104, real(v.err_ord, {0.00001, widest_err_ord}, 5)},
      choice(v.linear, {{110, tl_mm}, {111, tl_pol}, {112, tl_pes}}),
      choice(v.angular, {{113, ta_deg}, {114, ta_rad}, {115, ta_gra}}),
      choice(v.vcorte, {{116, tv_m}, {117, tv_pes}}),
      {120, check(v.autosave, {121})},
      {121, whole(v.intervalo, {1, 60})},
      {122, check(v.backup)},
      {130, entry(v.n_arq)},
      {131, entry(v.idioma, portugues)},
      {140, entry(v.frac_mm)},
      {141, entry(v.frac_pol)},
      {142, entry(v.frac_pes)},
      {143, entry(v.frac_grau)},
      {144, entry(v.frac_rad)},
      {145, entry(v.frac_gra)},
      {146, entry(v.frac_vcm)},
      {147, entry(v.frac_vcpes)},
      {105, check(v.copia_nivel)},
  };
}
const tdata_form<tenvironment> environment_form("CFGAMBIENTE", 600, environment_fields);

void configure_environment(tmain_window& main) {
  auto& config = main.state<tenvironment_config>();
  tenvironment entered{config, main.ui().language()};
  if (environment_form.run(main.ui(), main.units(), entered) != button_ok) return;
  stop_autosave_timer(main);
  config = entered;
  apply_environment(main);
  apply_language(main, entered.idioma);
  rebuild_recent_menu(main);
  save_configuration(main);
  start_autosave_timer(main);
}

const tcommands environment_command{{400, configure_environment}};

}  // namespace

}  // namespace kv
