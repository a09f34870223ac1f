#pragma once
// The order in which holes are drilled: selected points or circles of the construction become an object "Pontos
// Ordenados" or "Circulos Ordenados" at the end of the document, and behind it stands the path that links them.
#include "drawing/view/view.hpp"

#include <cstdint>

namespace kv {

enum totimizacao : std::uint8_t {
  ot_nula,
  ot_manual,    // one by one by the operator
  ot_const,     // as drawn
  ot_prox,      // from each to the nearest
  ot_varre,     // row by row
  ot_diam_cre,  // by diameter, the smallest first, from each to the nearest of the same diameter
  ot_diam_dec   // the largest first
};

struct tordering {
  totimizacao method = ot_const;
  bool points = true;           // else circles, with the smaller of two about one centre first
  tpoint start;                 // where the way from each to the nearest begins
  double min_spacing = 0.0005;  // a point that is not farther from the one before is left out

  // Of ot_varre: rows are bands across the direction of the sweep.
  bool sweep_along_x = true, sweep_ascending = true;
  double band_width = 0;
  bool row_ascending = true;
  bool zigzag = false;  // every other row runs back
};

// Points leave the construction, circles stay in it. The error is 366 or 381 when no point or circle is selected, 328
// for a circle without hole data, 352 beyond 10,000 items, or 8; the drawing is unchanged then.
int order_items(tgraphic_view& view, const tordering& ordering);

}  // namespace kv
