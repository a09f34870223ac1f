#include "shell/wire/edm_config.hpp"

#include "common/text/format.hpp"
#include "shell/settings/settings_table.hpp"

namespace kv {

namespace {

using namespace stored;

void add_technology(tstored_values& values, tedm_technology& t) {
  values.insert(
      values.end(),
      {whole("tcomp", t.table.side, {cp_indef, cp_dir}), flag("produ", t.table.die),
       whole("npasse", t.table.count, {1, twire_pass::most_passes}), real("afasta", t.table.withdrawal),
       real("diafio", t.wire_diameter), text("nometec", t.file_name, tedm_technology::longest_file_name),
       whole("tecini", t.entry_technology, {0, 65535}), flag("sairap", t.fast_exit), flag("repsus", t.support_finish),
       flag("pardes", t.stop_after_main_cut), flag("semcavaco", t.no_core)});
  int count = 0;
  for (tedm_pass_entry& pass : t.table.passes) {
    const std::string number = int_to_str(++count);
    values.insert(values.end(), {real("etavan" + number, pass.feed), real("etvcmp" + number, pass.comp_value),
                                 whole("etncmp" + number, pass.comp_register, {0, 255}),
                                 whole("etregt" + number, pass.technology, {0, 65535})});
  }
}

tstored_values edm_values(tedm_config& v) {
  tstored_values values{real("ptentx", v.ptent.x),
                        real("ptenty", v.ptent.y),
                        real("ptsaix", v.ptsai.x),
                        real("ptsaiy", v.ptsai.y),
                        real("deltex", v.delte.x),
                        real("deltey", v.delte.y),
                        real("deltsx", v.delts.x),
                        real("deltsy", v.delts.y),
                        real("raioes", v.raioes),
                        whole("entra", v.entra, {te_gota, te_em_u}),
                        flag("otim", v.otim),
                        real("planos", v.planos),
                        real("planoi", v.planoi),
                        real("plincn", v.plincn),
                        real("plinci", v.plinci),
                        real("altefe", v.altefe),
                        real("anginc", v.anginc),
                        real("desvio", v.desvio),
                        flag("supnom", v.supnom),
                        flag("2percmp", v.accept_arcs),
                        flag("2pvert", v.vertical_reverse),
                        real("diam", v.diam),
                        real("passe", v.passe),
                        real("sobrei", v.sobrei),
                        real("sobrea", v.sobrea),
                        real("ptparx", v.ptpar.x),
                        real("ptpary", v.ptpar.y),
                        real("disfim", v.disfim),
                        flag("coord", v.coord),
                        flag("conant", v.conant),
                        flag("conpos", v.conpos),
                        real("raioin", v.raioin),
                        real("raioco", v.raioco),
                        real("cmpmin", v.cmpmin),
                        flag("precis", v.precis),
                        flag("adicrc", v.adicrc),
                        whole("tipous", v.tipous, {1, 3}),
                        whole("narco", v.narco, {2, 4}),
                        flag("archor", v.archor),
                        real("angpar", v.angpar),
                        real("dispar", v.dispar),
                        real("angcan1", v.angcan1),
                        real("angcan2", v.angcan2)};
  add_technology(values, v.technology);
  return values;
}

const tsettings_block edm_block("Erosao", edm_values);

}  // namespace

}  // namespace kv
