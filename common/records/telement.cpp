#include "common/records/telement.hpp"

namespace kv {

telement point_element(const tpoint& point) {
  telement e;
  e.set_kind(el_point);
  e.set_point(point);
  return e;
}

telement segment_element(const tsegment& segment) {
  telement e;
  e.set_kind(el_segment);
  e.set_segment(segment);
  return e;
}

telement arc_element(const tarc& arc) {
  telement e;
  e.set_kind(el_arc);
  e.set_arc(arc);
  return e;
}

}  // namespace kv
