#pragma once
// Changes of the taper of single elements: element k of an inclined path keeps its place, its twin in the image gets
// another. Each marks the path as edited; an element of the other kind is left alone. A taper or radius goes to the
// whole wall, of which the element may be only what the entry or stop points have left in one piece.
//
// They answer the error of the chain, 361 for the first and the last element, 300 for a lead, 342 where the taper would
// turn over a way in or out, and 290 or another error of the geometry where no arc fits. A neighbour that can't follow
// is the first of these; the change stays then.
#include "drawing/document/document.hpp"

#include <optional>

namespace kv {

struct ttaper_change {
  double angle = 0;
  bool change_previous = false, change_next = false;  // the neighbours follow, so that the image stays connected
};

// Of a segment; with a pick only at the end nearer to it.
int edm_set_segment_taper(tdocument&, tdrawing_object& path, int k, const ttaper_change&,
                          const std::optional<tpoint>& pick = {});
// Of an arc, which becomes a cone.
int edm_set_element_taper(tdocument&, tdrawing_object& path, int k, const ttaper_change&);
// An arc of the image gets a radius, or that of the path, and is fitted between its neighbours.
int edm_edit_element(tdocument&, tdrawing_object& path, int k, double radius);
int edm_reedit_element(tdocument&, tdrawing_object& path, int k);

}  // namespace kv
