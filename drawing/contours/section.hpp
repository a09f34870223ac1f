#pragma once
// A closed contour as the cross-section of a bar.
#include "drawing/document/object.hpp"

namespace kv {

struct tsection_properties {
  double length = 0;  // of the contour; with a contour derived from it, the mean of both
  double area = 0;
  double inertia = 0;          // second moment of area about the horizontal axis through the area's centroid
  double section_modulus = 0;  // inertia over the distance from that axis to the farther edge
  double radius_of_gyration = 0;
  tpoint line_centroid, area_centroid;
};
// Of segments, arcs and circles, whichever way they run; arcs count as fine chords. An open contour gives a length, but
// no meaningful area.
tsection_properties contour_properties(const tdrawing_object& object);

}  // namespace kv
