#pragma once
// Dimensions: extension lines, a dimension line or arc with its arrowheads, and the measured value. While the operator
// makes one, the object "ctr_cota" shows it at the cursor.
#include "drawing/text/text_object.hpp"

#include <array>
#include <cstdint>

namespace kv {

enum tcom_cotar : std::uint8_t {
  cc_nulo,
  cc_linhor,   // horizontal distance of two points
  cc_linver,   // vertical distance
  cc_linalin,  // distance, with the dimension line parallel to them
  cc_linang,   // distance along a given angle
  cc_linpoh,   // ordinate: horizontal distance of the second point, on a leader there
  cc_linpov,   // the same for the vertical distance
  cc_lindiam,  // diameter of a circle or an arc
  cc_linraio,  // radius
  cc_ang       // of an arc, between two segments, or at a point between two others
};

// Lengths as drawn; the names are those of the settings.
struct tdim_settings {
  bool zero_lin = true, zero_ang = true;  // zeros at the end are left out
  bool gms = false;                       // degrees, minutes and seconds
  std::uint8_t n_lin = 3, n_ang = 3;      // decimals
  double altura = 4;                      // text height
  double folga = 2;                       // from the dimension line to the text
  double escala = 1;                      // factor for the lengths shown
  double afast = 2;                       // from the measured points to the extension lines
  double prolong = 2;                     // of extension lines beyond the dimension line
  double propor = 3;                      // length of an arrowhead by its width
  double comprim = 2;                     // its length
};

// What is measured: the elements picked, with the points where they were picked.
struct tmeasured {
  tcom_cotar kind = cc_nulo;
  int picks = 0;  // also those that only place the dimension
  std::array<telement, 3> elements;
  std::array<tpoint, 2> picked_at;
  tpoint placed;     // angles: the point of the latest pick
  double angle = 0;  // cc_linang
};

// How far the picks are. The first click that places an angle (stage 2) says on which side of its arms it is measured.
struct tdimension_stage {
  int stage = 0;  // 0: nothing can be drawn yet
  bool complete = false;
  int error = 0;  // of an angle's last element: 372, it can't be used for one; 281, it is parallel to the first
};
tdimension_stage dimension_stage(const tmeasured& measured);

// Builds the dimension as it would be placed at the cursor; deletes the object when nothing can be drawn yet.
tworking_object create_dimension(tdocument& document, const ttext_font& font, const tdim_settings& settings,
                                 const tmeasured& measured, const tpoint& cursor);

}  // namespace kv
