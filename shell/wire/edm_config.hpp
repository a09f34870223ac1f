#pragma once
// What the operator entered last in the wire-EDM dialogs, which start from it: main.state<tedm_config>(). The names are
// those of the settings "Erosao". Lengths are millimetres, angles radians.
#include "common/geometry/scalar.hpp"
#include "common/records/wire_parameters.hpp"

namespace kv {

enum class thole_kind : std::uint8_t { cylindrical = 1, tapered, pocket };

struct tedm_config {
  // The way in and out: threading point, cut point, and how far those of a second profile lie from them.
  tpoint ptent, ptsai, delte, delts;
  double raioes = 0;
  tentrada entra = te_gota;
  bool otim = true;  // a closed contour starts next to the threading point

  // Top and bottom; nominal and inclined plane, effective height, taper angle.
  double planos = 10, planoi = 0;
  double plincn = 10, plinci = 0, altefe = 10, anginc = 0;

  // Two profiles; the last two are stored as "2percmp" and "2pvert".
  double desvio = 0.005;
  bool supnom = true, accept_arcs = true, vertical_reverse = false;

  // Pockets: offset, step, and the over-material at first and for finishing.
  double diam = 0.2, passe = 0.15, sobrei = 0, sobrea = 0.001;

  // A stop point: by its coordinates, or by its distance to the end.
  bool coord = true;
  tpoint ptpar;
  double disfim = 1;

  // Taper edits: the previous and the next element follow; the radius of an arc.
  bool conant = true, conpos = true;
  double raioin = 1;

  // Correction of arcs that are not tangent: radius and least length of a fillet; arcs are refitted, fillets are added.
  double raioco = 0.2, cmpmin = 0.005;
  bool precis = true, adicrc = true;

  // Holes: arcs of a circle, counter-clockwise, start angle, withdrawal.
  thole_kind tipous = thole_kind::cylindrical;
  std::uint8_t narco = 2;
  bool archor = true;
  double angpar = 0, dispar = 0;

  // The least angles of internal and external corners that get a dwell.
  double angcan1 = pi / 4, angcan2 = pi / 4;

  tedm_technology technology;
};

}  // namespace kv
