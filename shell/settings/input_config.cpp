#include "shell/settings/input_config.hpp"

#include "drawing/contours/ordering.hpp"
#include "shell/settings/settings_table.hpp"

namespace kv {

namespace {

// One of three planes, plus 4 for "automatic".
tstored_value plane(std::uint8_t& plano) {
  auto put = [&plano](int value) {
    if (value != 3) plano = static_cast<std::uint8_t>(value);
  };
  return stored::whole("plano", [&plano] { return plano; }, put, {0, 6});
}

tstored_values input_values(tinput_config& v) {
  using namespace stored;
  constexpr tlimits pace{1, 50};
  return {
      real("px", v.px),
      real("py", v.py),
      real("srx1", v.srx1),
      real("sry1", v.sry1),
      real("srx2", v.srx2),
      real("sry2", v.sry2),
      whole("srf", v.srf, {0, 2}),
      real("acx", v.acx),
      real("acy", v.acy),
      real("aci", v.aci),
      real("acf", v.acf),
      real("acr", v.acr),
      real("cix", v.cix),
      real("ciy", v.ciy),
      real("cir", v.cir),
      real("ang", v.ang),
      real("dis", v.dis),
      real("mul", v.mul),
      real("vet1", v.vet1),
      real("vet2", v.vet2),
      flag("vetf", v.vetf),
      real("rtx1", v.rtx1),
      real("rty1", v.rty1),
      real("rtx2", v.rtx2),
      real("rty2", v.rty2),
      real("plx", v.plx),
      real("ply", v.ply),
      real("plr", v.plr),
      whole("pln", v.pln, {3, 100}),
      flag("pli", v.pli),
      real("spldsv", v.spldsv),
      flag("spldpt", v.spldpt),
      whole("CfgTrajet", v.cfg_trajet, {0, 2}),
      real("ricame", v.ricame),
      real("rfcame", v.rfcame),
      real("aicame", v.aicame),
      real("afcame", v.afcame),
      real("pccamex", v.pccamex),
      real("pccamey", v.pccamey),
      flag("itcame", v.itcame),
      flag("ftcame", v.ftcame),
      flag("saictr", v.saictr),
      flag("ptarc", v.ptarc),
      real("contin", v.contin),
      whole("otim", v.otim, {ot_manual, ot_diam_dec}),
      flag("ordxy", v.ordxy),
      flag("priasc", v.priasc),
      flag("segasc", v.segasc),
      flag("bidir", v.bidir),
      real("faixa", v.faixa),
      flag("ordauthor", v.ordauthor),
      flag("ordautdir", v.ordautdir),
      flag("ordautaci", v.ordautaci),
      flag("ordautoti", v.ordautoti),
      flag("ordautana", v.ordautana),
      flag("ordautanf", v.ordautanf),
      flag("atvcir", v.atvcir),
      flag("atvarc", v.atvarc),
      text("ativar", v.ativar),
      text("exceto", v.exceto),
      flag("assumedir", v.assumedir),
      flag("simplif", v.simplif),
      flag("leg0", v.leg0),
      plane(v.plano),
      whole("spline", v.spline, {0, 2}),
      whole("modelo", v.modelo, {0, 3}),
      real("desvio_spl", v.desvio_spl),
      flag("filpeq", v.filpeq),
      flag("fildup", v.fildup),
      real("minpeq", v.minpeq),
      flag("confapg", v.confapg),
      flag("seqvis", v.seqvis),
      flag("seqord", v.seqord),
      flag("simjan", v.simjan),
      flag("simpar", v.simpar),
      flag("simtrc", v.simtrc),
      flag("simulm", v.simulm),
      flag("simtrj", v.simtrj),
      flag("simcon", v.simcon),
      flag("simcor", v.simcor),
      flag("simsol", v.simsol),
      flag("simmfer", v.simmfer),
      flag("simftra", v.simftra),
      flag("alternada", v.alternada),
      whole("simvelfs", v.simvelfs, pace),
      whole("simpasfs", v.simpasfs, pace),
      whole("simvelfa", v.simvelfa, pace),
      whole("simpasfa", v.simpasfa, pace),
      whole("simveles", v.simveles, pace),
      whole("simpases", v.simpases, pace),
      whole("simvelea", v.simvelea, pace),
      whole("simpasea", v.simpasea, pace),
      whole("simvelt", v.simvelt, pace),
      whole("simpast", v.simpast, pace),
      whole("glswapcopy", v.glswapcopy, {0, 2}),
      flag("glsoftware", v.glsoftware),
      flag("glRasterPos", v.gl_raster_pos),
  };
}
const tsettings_block input_block("Entradas", input_values);

const tsettings_block mouse_block("Entradas", [](tmain_window& main) {
  return tstored_values{stored::whole("CentralMouse", main.middle_button, {0, 2})};
});

}  // namespace

}  // namespace kv
