#pragma once
// What the operator entered last in the dialogs: main.state<tinput_config>(). The names are those of the settings,
// under "Entradas". Millimetres and radians.
#include "common/geometry/scalar.hpp"

#include <cstdint>
#include <string>

namespace kv {

struct tinput_config {
  // Typed constructions.
  double px = 0, py = 0;                               // point
  double srx1 = 0, sry1 = 0, srx2 = 0, sry2 = 0;       // line
  std::uint8_t srf = 0;                                // its second pair: 0 end point, 1 increment, 2 polar
  double acx = 0, acy = 0, aci = 0, acf = 0, acr = 0;  // arc
  double cix = 0, ciy = 0, cir = 0;                    // circle
  double ang = 0, dis = 0, mul = 1;                    // angle, distance, multiplier
  double vet1 = 0, vet2 = 0;                           // vector
  bool vetf = false;                                   // it is an increment, else polar
  double rtx1 = 0, rty1 = 0, rtx2 = 0, rty2 = 0;       // rectangle
  double plx = 0, ply = 0, plr = 1;                    // polygon
  std::uint16_t pln = 6;
  bool pli = false;             // inscribed, else circumscribed
  double spldsv = 0.005;        // spline: how far from its points it may pass
  bool spldpt = false;          // it may, else it goes through each
  std::uint8_t cfg_trajet = 2;  // corners of parallel paths: 0 always round, 1 never, 2 ask

  // Cam: radii, angles, centre; tangent at its start, at its end.
  double ricame = 50, rfcame = 60, aicame = 0, afcame = pi / 2, pccamex = 0, pccamey = 0;
  bool itcame = false, ftcame = false;

  // Points of a path: in the construction, with the middles of arcs; the longest segment within a series.
  bool saictr = false, ptarc = true;
  double contin = 3;

  // Ordering, as in tordering: the method; swept along X, ascending; each row ascending, to and fro; width of a row.
  std::uint8_t otim = 4;
  bool ordxy = true, priasc = true, segasc = true, bidir = true;
  double faixa = 10;
  // Automatic ordering: counter-clockwise, to the right, upwards; joins elements; turns closed ones, open ones.
  bool ordauthor = true, ordautdir = true, ordautaci = true, ordautoti = true, ordautana = true, ordautanf = true;

  // Selection by diameter: of circles, of arcs; those wanted, and exceptions.
  bool atvcir = true, atvarc = false;
  std::string ativar, exceto;

  // Imports; see tread_options. leg0: with rapid moves.
  bool assumedir = false, simplif = true, leg0 = false;
  std::uint8_t plano = 0, spline = 1, modelo = 3;
  double desvio_spl = 0.005;

  // Element filter: small ones, overlapping ones; the greatest length of a small one.
  bool filpeq = true, fildup = true;
  double minpeq = 0.001;

  bool confapg = true;                 // deleting work files asks before each
  bool seqvis = false, seqord = true;  // sequences offer only visible machinings, sorted

  // Simulation: control window, stops, tool changes, only the last pass, trajectories, constructions, machining
  // colours; solid, tool, translucent tool, alternated colours. Then speeds and steps of milling and wire EDM with and
  // without solid, and of turning.
  bool simjan = true, simpar = true, simtrc = true, simulm = false, simtrj = true, simcon = true, simcor = false;
  bool simsol = false, simmfer = true, simftra = false, alternada = true;
  std::uint8_t simvelfs = 48, simpasfs = 20, simvelfa = 44, simpasfa = 14;
  std::uint8_t simveles = 48, simpases = 20, simvelea = 44, simpasea = 14;
  std::uint8_t simvelt = 48, simpast = 6;

  // OpenGL options: kept, though this display has no use for them.
  std::uint8_t glswapcopy = 0;  // 0 undecided, 1 copy, 2 swap
  bool glsoftware = false, gl_raster_pos = false;
};

}  // namespace kv
