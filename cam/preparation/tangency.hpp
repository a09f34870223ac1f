#pragma once
// Wire EDM machines want arcs to join their neighbours without a kink. Corners between two segments don't matter.
#include "drawing/view/view.hpp"

namespace kv {

struct tarc_correction {
  bool add_fillets = false;  // at corners
  bool refit_arcs = false;   // where they are almost tangent
  double radius = 0;         // of a fillet
  double min_length = 0;     // a kink whose fillet would not be longer is almost tangent
};
// Of the selected paths. False when a corner has no room for its fillet: it is marked, that path keeps its other
// changes, and those behind it stay as they are.
bool correct_nontangent_arcs(tgraphic_view& view, const tarc_correction& correction);

}  // namespace kv
