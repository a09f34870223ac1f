#pragma once
#include "common/geometry/elements.hpp"

namespace kv {

// A straight piece that joins two places of a path.
inline telement bridge_segment(const tpoint& from, const tpoint& to) {
  telement bridge = segment_element({from, to, direction_from(from, to)});
  select_element(bridge);
  bridge.set_colour(trajet_c);
  bridge.set_line_style(1);
  bridge.set_box(element_bounds(bridge));
  return bridge;
}

}  // namespace kv
