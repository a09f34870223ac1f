#pragma once
// Contours from the segments and arcs that lie loose in the construction: followed end to end, they leave it and become
// paths "Trajetoria" at the end of the document. Undone, they lie there again.
#include "drawing/view/view.hpp"

#include <span>

namespace kv {

struct tchaining {
  double tolerance = 0.00005;  // ends that are closer meet, and are moved onto each other
  bool merge = false;          // elements that continue each other become one
};

struct tchained {
  // 8; 331 when the picked element is not in the construction, 332 when it is neither a segment nor an arc; then
  // nothing has changed. 295 when the contour turns back on itself: it stays, with a marker there.
  int error = 0;
  tdrawing_object* contour = nullptr;
};
// The contour that begins with a construction element, away from its end nearer to the point.
tchained follow_contour(tgraphic_view& view, int first_element, const tpoint& point, bool selected_only,
                        const tchaining& chaining);
// The same with the element at the point. A selected one is followed by selected ones only. Nothing happens where there
// is no element.
tchained follow_picked_contour(tgraphic_view& view, const tpoint& point, const tchaining& chaining);

struct tchain_directions {
  bool orient_closed = false;  // closed contours
  bool orient_open = false;    // those that stay open
  bool counter_clockwise = true;
  bool prefer_x_up = true, prefer_y_up = true;  // for open ones that turn to neither side: wide and high ones
};
// All contours of the selected elements, open ones first, with markers where they start and end, and on an element that
// one runs straight back over: then `turns_back` becomes true. Those shorter than the tolerance vanish. The error
// is 0 or 8; then nothing has changed.
int chain_all_contours(tgraphic_view& view, const tchaining& chaining, const tchain_directions& directions,
                       bool* turns_back = nullptr);

// How many ends of these paths, as far as they are open, lie farther than the tolerance from any other such end, but
// would meet one with the wider tolerance.
int count_ends_apart(std::span<const tdrawing_object* const> paths, double tolerance, double wider);

}  // namespace kv
