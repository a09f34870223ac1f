#pragma once
// What paths are made of: segments and arcs.
#include "common/geometry/elements.hpp"

namespace kv {

inline bool is_path_element(const telement& element) { return element.kind() == sgret || element.kind() == accir; }

// After one end was moved. Nothing (trnulo) stays of an element that has become empty.
inline void settle_element(telement& element) {
  if (element.kind() == sgret) {
    const auto [start, end, angle] = element.segment();
    element.set_segment({start, end, direction_from(start, end)});
  }
  element.set_box(element_bounds(element));
  if (element_length(element) < geo_tolerance) element.set_kind(trnulo);
}

// A piece that joins two places of a path.
inline telement bridge_element(telement shape) {
  shape.set_colour(trajet_c);
  shape.set_line_style(1);
  shape.set_box(element_bounds(shape));
  return shape;
}
inline telement bridge_segment(const tpoint& from, const tpoint& to) {
  telement segment = segment_element({from, to, direction_from(from, to)});
  select_element(segment);
  return bridge_element(segment);
}

}  // namespace kv
