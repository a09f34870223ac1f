#pragma once
// How constructions put their results together.
#include "common/geometry/foundations.hpp"

namespace kv {

// The angles of the entry stay as they were.
inline void append_circle(const tpoint& centre, double radius) {
  const int next = geo_circles.count();
  geo_circles[next].centre = centre;
  geo_circles[next].radius = radius;
  geo_circles.set_count(next + 1);
}

// The error is 0, or the code of a construction that found no circle.
inline void finish_circles(int code) { geo_error = geo_circles.empty() ? code : 0; }

inline void start_construction() {
  geo_construction.clear();
  geo_error = 0;
}

inline void append_segment(const tsegment& segment) { geo_construction.append(segment_element(segment)); }
inline void append_arc(const tarc& arc) { geo_construction.append(arc_element(arc)); }

// A construction without a solution says so, unless one of its steps has said more.
inline void finish_construction() {
  if (geo_construction.empty() && geo_error == 0) geo_error = geo_fault::no_solution;
}

}  // namespace kv
