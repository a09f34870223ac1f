#pragma once
// What the operator entered last in the milling dialogs, which start from it. The names are those of the settings
// "Fresa"; most are those of tmilling_parameters, too.
#include "common/geometry/scalar.hpp"
#include "common/records/milling_parameters.hpp"

namespace kv {

struct tmilling_config {
  // The tool and its cutting data.
  tshort_text<30> tool_name;  // not stored
  std::uint8_t nferr = 1, ncomp = 1;
  std::uint8_t materi = 0;  // the material chosen in the tool library
  double diam = 1, raiopo = 0, vcomp = 0, prof = 1;
  std::int32_t rotac = 500, avan1 = 100, avan2 = 100, avanet = 100, avansa = 500, avaram = 50;
  bool rotinv = false, refr = true;
  tipo_compen tcomp = cp_sem, tcompa = cp_sem;

  // Top and bottom: of facing, of all others.
  double pla2x = 1, pla2y = 0, pla1x = 0, pla1y = -10;
  // Colours of facing, slot, profile, pocket, macros and fixed cycles.
  std::uint8_t cor1 = 0, cor2 = 0, cor3 = 0, cor4 = 0, cor5 = 0, cor6 = 0;

  // The way in and out.
  double ptentx = 0, ptenty = 0, ptsaix = 0, ptsaiy = 0;
  bool otient = true, esptde = false, faceli = false, ptinde = true, ent_can = false;
  tentrada entra = te_gota;
  double raioes = 0, folga = 2;
  bool rampa = false;
  double angram = pi / 36;

  // Profiles and slots; ida_volta: a slot is cut there and back on each level.
  bool matriz = true, corrige = true, cmp_geo = false, helice = true, ida_volta = false, poralt = false;
  double sobre = 0;  // allowance
  // How a section profile is placed, as in tsection_placing.
  bool refsup = true, placim = false, pldire = true;
  double plaref = 0;

  // Pockets and facing.
  double passe = 1, angdes = 0;
  bool desbco = true, sointe = false, extref = false, intref = false, forade = false, sentho = false;
  bool Desb_Arred = true, Arred_ExtIlha = true;
  double Raio_Arred = 0.2;

  // Holes.
  bool desbas = true, fundo = true;
  std::uint8_t narco = 2;
  double angpar = 0;   // where holes and threads start
  double defcir = 10;  // diameter of the circles made at points
  tciclo_fixo ciclo = cfx_nulo;

  // Threads.
  bool rosca_interna = true, rosca_direita = true, rosca_60 = true;
  std::uint8_t rosca_entradas = 1, rosca_passadas = 5;
  double rosca_passo = 1, rosca_folga = 2, rosca_comprimento = 0;
  double rosca_ang_filete = 0, rosca_prof_filete = 0, rosca_conic = 0;
};

// New parameters with the tool, its cutting data and its compensation; everything else is 0.
tmilling_parameters load_milling_defaults(const tmilling_config& defaults);
// The same the other way; feeds become whole numbers.
void store_milling_defaults(tmilling_config& defaults, const tmilling_parameters& parameters);

}  // namespace kv
