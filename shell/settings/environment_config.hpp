#pragma once
// How the operator wants to work: main.state<tenvironment_config>(). The names are those of the settings, under
// "Ambiente". The language is that of main.ui(), the dimensions' settings are main.state<tdim_settings>().
#include "drawing/document/units.hpp"

#include <cstdint>
#include <string>

namespace kv {

inline constexpr double widest_err_ord = 0.01;

struct tenvironment_config {
  std::uint8_t n_arq = 6;     // recent files that are kept
  bool fimdecomando = false;  // the end of a drawing command is confirmed
  bool continuo = false;      // an element begins where the one before ended
  bool copia_nivel = true;    // copies that are moved or turned keep their level
  double err_ord = 5e-5;      // widest gap inside a contour, mm
  double desvio = 0.005;      // of lines and arcs from the curve that they stand for, mm

  // The units that are shown, and the decimals of each.
  tlinear linear = tl_mm;
  std::uint8_t frac_mm = 3, frac_pol = 5, frac_pes = 6;
  tangular angular = ta_deg;
  std::uint8_t frac_grau = 3, frac_rad = 5, frac_gra = 3;
  tvcorte vcorte = tv_m;
  std::uint8_t frac_vcm = 1, frac_vcpes = 1;

  bool backup = false;         // a drawing's version before stays as ".kv~"
  bool autosave = false;       // stored as "auto"
  std::uint8_t intervalo = 5;  // minutes between autosaves

  std::string texto = "din", cota = "din";  // the fonts of texts and of dimensions
};

}  // namespace kv
