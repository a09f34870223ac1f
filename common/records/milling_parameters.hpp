#pragma once
// The 400 bytes of parameters that a milling keeps in its drawing object. Lengths are millimetres, angles radians,
// feeds mm/min. The names in one union are one field, which the operations use each in their own way.
#include "common/records/milling.hpp"

#include <array>
#include <cstdint>

namespace kv {

// Lead moves: straight; tangent arcs at both ends; an arc only on the way out; a U of line, arc and line.
enum tentrada : std::uint8_t { te_nula, te_gota, te_meiagota, te_em_u };

struct tmilling_parameters {
  static tmilling_parameters from(const tbyte_record<400>& block);
  tbyte_record<400> block() const;

  tmaq machine = maq_nula;
  tusin_fre kind{};
  std::uint8_t colour = 0;  // 1 to 27 from cor01_c on, 0 = those of all machinings

  // --- the tool

  tshort_text<28> tool_name;
  std::uint8_t nferr = 0;   // its number
  double diam = 0;          // its diameter
  std::uint16_t rotac = 0;  // rpm
  bool rotinv = false;      // counter-clockwise
  bool refr = false;        // coolant
  // Feeds: cutting, plunge, lead-in, lead-out, ramp.
  float avan1 = 0, avan2 = 0, avanet = 0, avansa = 0, avaram = 0;
  union {
    float raiopo = 0;         // corner radius
    float rosca_prof_filete;  // thread: its depth, where the flank angle is given
  };

  // --- compensation

  tipo_compen tcomp = cp_indef;
  tipo_compen tcompa = cp_indef;        // what the control adds to a path of the tool's centre
  tipo_compen saved_tcompa = cp_indef;  // tcompa before use_second_compensation()
  std::uint8_t ncomp = 0;               // offset register
  float vcomp = 0;
  bool corrige = false;  // profile: leave out what the tool can't reach

  // --- the cut

  bool matriz = false;  // the inside of the contour is machined
  union {
    std::int8_t contour_side = 0;  // 1 counter-clockwise, -1 clockwise, 0 open
    std::int8_t rosca_direita;     // thread: 1 right-hand, -1 left-hand
  };
  double prof = 0;              // depth of a pass; thread: the pitch
  double passe = 0;             // side step; thread: its radius
  double angdes = 0;            // of parallel passes; hole and thread: where they start
  bool sentho = false;          // clockwise
  bool poralt = false;          // the passes on a section profile are equal in height, else along the profile
  bool passes_in_path = false;  // the moves carry their heights; else they are repeated for every pass
  union {
    double profile_allowance = 0;  // left on the walls
    double rosca_conic;            // thread: taper angle
  };

  // --- the way in and out

  tpoint entry_point, exit_point;
  union {
    bool otient = false;  // the contour starts next to the entry point
    bool runs_mirrored;   // open profile: its contour has been mirrored since, and has the tool on its other side
  };
  tentrada entra = te_nula;
  double raioes = 0;              // radius of lead arcs
  bool on_contour_entry = false;  // no lead moves
  bool ramp_entry = false;
  float angram = 0;  // ramp angle; thread: its bottom
  union {
    double folga = 0;    // clearance beside the tool
    double rosca_folga;  // thread: the same
    double core_radius;  // hole: of the one that is there already
  };

  // --- what each operation has of its own

  union {
    bool cmp_geo = false;  // profile: the path is that of the tool's centre
    bool desbco;           // pocket: rings, else parallel passes
    bool helice;           // hole: down in a helix
  };
  union {
    bool esptde = false;  // profile and slot: entry and exit point are given
    bool macro_cmp_geo;   // hole and thread: the path is that of the tool's centre
  };
  union {
    bool sointe = false;  // pocket: no last lap along the contours
    bool desbas;          // hole: rough it out
    bool rosca_interna;
  };
  union {
    bool faceli = false;  // facing: the entry follows from the contour
    bool ptinde;          // pocket: the same
  };
  bool extref = false, intref = false;  // pocket: the boundary, the islands have no wall
  union {
    bool return_stroke = false;  // slot: there and back on each level
    bool forade;                 // pocket: from the outside in
  };
  union {
    bool Desb_Arred = false;  // pocket: rounded links and corners
    bool ent_can;             // slot: entry and exit point are given
  };
  bool Arred_ExtIlha = false;  // pocket: rounded along boundary and islands, too
  union {
    float Raio_Arred = 0;  // pocket: radius of the rounding
    float radius_extra;    // hole: added to its radius; thread: radius of the last pass
  };
  union {
    double chord_tolerance = 0;  // slot: of the ramp along arcs
    double milled_hole_bottom;
    double rosca_comprimento;  // thread: useful length of the tool
  };
  union {
    std::uint8_t helix_wanted = 0;  // profile and slot: lay the passes out; 2 on a section profile cut to and fro
    std::uint8_t fundo;             // hole: a whole circle at the bottom
    std::uint8_t rosca_60;          // thread: 60 degrees, else 55
  };
  union {
    std::uint8_t narco = 0;       // hole: arcs in a circle
    std::uint8_t rosca_entradas;  // thread: starts
  };
  std::uint8_t rosca_passadas = 0;  // thread: radial passes
  float rosca_ang_filete = 0;       // thread: flank angle, 0 = standard

  // --- the contours that it was made from; none where they are too many, or an id is too large

  std::uint8_t source_count = 0;
  std::array<std::uint16_t, 100> source_ids{};
};

// A contour's parameters name the object that is the section profile of its wall; 0 = none.
std::int32_t section_id(const tbyte_record<400>& contour);
void set_section_id(tbyte_record<400>& contour, std::int32_t id);
// Mirroring turns a contour the other way round, and so its wall would lie on its other side. Profiles then take the
// section mirrored; pockets go by the direction of their cut.
bool has_mirrored_section(const tbyte_record<400>& contour);
void set_mirrored_section(tbyte_record<400>& contour, bool mirrored);

struct tpath_colours {
  tcolors machining = usinag_c, auxiliary = usiaux_c;  // of a path and of its image
};
// By the number that the operator chose.
tpath_colours operation_colours(std::uint8_t colour);

}  // namespace kv
