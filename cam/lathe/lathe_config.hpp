#pragma once
// What the operator entered last in the turning dialogs, which start from it. The names are those of the settings
// "Torno". Lengths are millimetres, angles radians, feeds mm in a turn, the cutting speed m/min.
#include "common/geometry/scalar.hpp"
#include "common/records/enumerations.hpp"

#include <array>
#include <cstdint>
#include <string>

namespace kv {

struct tlathe_config {
  // The tool and its cutting data.
  std::uint8_t nferr = 1, ncomp1 = 1, ncomp2 = 1;
  std::uint8_t materi = 0;                   // the material chosen in the tool library
  std::int32_t rotac = 1000, limrot = 3000;  // speed of taps and drills, spindle limit
  // Cutting speed, feeds, depth of a pass.
  double veloc = 100, avanc1 = 0.1, avanc2 = 0.1, avanc3 = 0.1, profun = 1;
  bool contra = false, rotinv = false, refrig = true;  // tailstock, inverse rotation, coolant
  tipo_compen tcomp = cp_sem;
  double folga = 2;  // clearance
  // "fertor1" and on: the tools of roughing, finishing, grooving, cut-off, facing, threading, tapping and drilling.
  std::array<std::string, 9> fertor;

  // Roughing: diagonal return, pre-finishing, finishing, reverse direction; the limit, which serves facing, too; the
  // angle, and the allowances on faces and radii.
  bool retdia = true, preaca = false, acabam = false, sentinv = false;
  double limitx = 100, limity = 100, angde1 = 0, sobreh = 0, sobrev = 0;

  // Finishing: original direction, tangent entry and exit, compensated path, with allowances; lead radius, allowances.
  bool msor = false, entra0 = true, saida0 = true, semcmp = false, sobre_acab = false;
  double raioes = 0, sobreha = 0.1, sobreva = 0.2;

  // Grooving.
  bool desbas = true, saida = false;  // roughing, cut on exit
  bool corre1 = false;                // "1corre": one offset register
  std::uint8_t latera = 0;            // frontal, lateral, pendulum, side parallel (1) and (2)
  double passe2 = 0.1;                // lateral offset
  bool acabam_sang = false;           // finishing
  double sobre_sang = 0;              // allowance

  // Macros: position, radius and corner at the start, the end and the exit; the width of a groove.
  double mpin = 0, mrin = 10, mrcin = 0, mpfi = -10, mrfi = 10, mrcfi = 0, mrsa = 20, mrcsa = 0, mlar = 10;
  float espera = 0;  // dwell of a cut-off, seconds

  // Threading: left-hand, internal; tapping: floating holder; drilling: the point is added.
  bool mroe = false, mroi = false, mandril = false, msop = false;
  // Threading: starts; pitch, taper, clearances at entry and exit.
  std::uint8_t mnen = 1;
  double passe1 = 0.1, angde2 = 0, mfolh = 2, mfolv = 2;
  double marot = 0.1, mimax = 1, mimin = 1;  // drilling: feed, largest and smallest infeed

  double mafil = pi / 3, mprf = 0.1;  // only kept
};

}  // namespace kv
