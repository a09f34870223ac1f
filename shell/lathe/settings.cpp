// The settings "Torno": main.state<tlathe_config>().
#include "cam/lathe/lathe_config.hpp"
#include "shell/settings/settings_table.hpp"

namespace kv {
namespace {

tstored_values lathe_values(tlathe_config& v) {
  using namespace stored;
  tstored_values values{
      flag("retdia", v.retdia),
      flag("preaca", v.preaca),
      flag("contra", v.contra),
      flag("rotinv", v.rotinv),
      flag("refrig", v.refrig),
      flag("desbas", v.desbas),
      flag("acabam", v.acabam),
      flag("acabam_sang", v.acabam_sang),
      flag("msor", v.msor),
      flag("saida", v.saida),
      flag("entra0", v.entra0),
      flag("saida0", v.saida0),
      flag("semcmp", v.semcmp),
      flag("mroe", v.mroe),
      flag("mroi", v.mroi),
      flag("msop", v.msop),
      flag("mandril", v.mandril),
      flag("sobre_acab", v.sobre_acab),
      flag("sentinv", v.sentinv),
      flag("1corre", v.corre1),
      whole("nferr", v.nferr),
      whole("ncomp1", v.ncomp1),
      whole("ncomp2", v.ncomp2),
      whole("mnen", v.mnen),
      whole("materi", v.materi),
      whole("rotac", v.rotac),
      whole("limrot", v.limrot),
      whole("latera", v.latera, {0, 4}),
      whole("tcomp", v.tcomp, {cp_indef, cp_dir}),
      real("espera", v.espera),
      real("angde1", v.angde1),
      real("angde2", v.angde2),
      real("mafil", v.mafil),
      real("mrin", v.mrin),
      real("mpin", v.mpin),
      real("mrcin", v.mrcin),
      real("mrfi", v.mrfi),
      real("mpfi", v.mpfi),
      real("mrcfi", v.mrcfi),
      real("mrsa", v.mrsa),
      real("mrcsa", v.mrcsa),
      real("mlar", v.mlar),
      real("raioes", v.raioes),
      real("sobreh", v.sobreh),
      real("sobrev", v.sobrev),
      real("sobre_sang", v.sobre_sang),
      real("folga", v.folga),
      real("passe1", v.passe1),
      real("passe2", v.passe2),
      real("avanc1", v.avanc1),
      real("avanc2", v.avanc2),
      real("avanc3", v.avanc3),
      real("profun", v.profun),
      real("veloc", v.veloc),
      real("mprf", v.mprf),
      real("mfolh", v.mfolh),
      real("mfolv", v.mfolv),
      real("marot", v.marot),
      real("mimax", v.mimax),
      real("mimin", v.mimin),
      real("sobreha", v.sobreha),
      real("sobreva", v.sobreva),
      real("limitx", v.limitx),
      real("limity", v.limity),
  };
  for (std::size_t i = 0; i < v.fertor.size(); ++i)
    values.push_back(text("fertor" + std::to_string(i + 1), v.fertor[i]));
  return values;
}
const tsettings_block lathe_block("Torno", lathe_values);

}  // namespace
}  // namespace kv
