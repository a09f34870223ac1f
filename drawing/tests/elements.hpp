#pragma once
// Elements as commands store them, with their boxes.
#include "common/geometry/elements.hpp"

namespace kv {

inline telement boxed(telement element) {
  element.set_box(element_bounds(element));
  return element;
}
inline telement point(double x, double y) { return boxed(point_element({x, y})); }
inline telement line(const tpoint& start, const tpoint& end) {
  return boxed(segment_element({start, end, direction_from(start, end)}));
}
inline telement arc(const tpoint& centre, double radius, double start_angle, double end_angle) {
  return boxed(arc_element({centre, start_angle, end_angle, radius}));
}
inline telement circle(const tpoint& centre, double radius) {
  telement element = arc_element({centre, 0, 0, radius});
  element.set_kind(trcir);
  return boxed(element);
}

}  // namespace kv
