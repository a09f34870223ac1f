#pragma once
// A path for each selected circle of the construction.
#include "cam/wire/edm_paths.hpp"

namespace kv {

struct tholes_order {
  // Its name is the first word of the paths' names, its closure their direction; it needs no points.
  twire_order order;
  int arcs = 2;  // of a circle
  double start_angle = 0;
  double withdrawal = 0;     // of the threading point from the start; up to 0.05, or too much for the hole: its centre
  double stop_distance = 0;  // before the end; 0 = no stop point
};

// Circles are deselected as they are done. The first error ends it; the paths made so far stay. Answers the last path
// and all warnings.
twire_result edm_holes_macro(tdocument& drawing, const tholes_order& holes);

}  // namespace kv
