#pragma once
// Polar forms, whether the elements of a path cross, and how two elements join under cutter compensation.
#include "common/geometry/foundations.hpp"

namespace kv {

tpolar to_polar(const tpoint& a, const tpoint& b);  // error 280 with angle 0 when they coincide
tpolar vector_to_polar(double x, double y);
// Of a positive distance and an angle within [-pi, pi).
tpolar make_polar(double distance, double angle);
tpolar segment_to_polar(const tsegment& segment);
// Radius and angle of the end nearer the point, of the end when both are equally near.
tpolar arc_end_polar_nearest(const tarc& arc, const tpoint& point);
// Direction of the ellipse (a cos t, b sin t) for growing t, or for falling t when not forward.
double ellipse_tangent_angle(double a, double b, bool forward, double t);

// Two elements that follow each other along a path meet at their joint; to cross they must meet elsewhere.
struct tcrossing_rules {
  bool arc_first = false;       // of a segment and an arc: the arc comes before the segment
  bool skip_joint = false;      // a meeting at the joint does not count
  bool double_is_none = false;  // elements that meet twice do not cross
};
// True with the crossing first in geo_points; the error is cleared. Of two crossings it is the one that the arc, or the
// first of two arcs, passes first from its start on; arc_first gives both.
bool segments_cross(const tsegment& a, const tsegment& b);
bool segment_arc_cross(const tsegment& segment, const tarc& arc, const tcrossing_rules& rules);
bool arcs_cross(const tarc& a, const tarc& b, const tcrossing_rules& rules);

// The same points by value, none when they do not cross, without touching the results or the error.
using tcrossing = tgeo_results<tpoint, 2>;
tcrossing segments_crossing(const tsegment& a, const tsegment& b);
tcrossing segment_arc_crossing(const tsegment& segment, const tarc& arc, const tcrossing_rules& rules);
tcrossing arcs_crossing(const tarc& a, const tarc& b, const tcrossing_rules& rules);

// Moves a path element to the side and by the value of its own compensation; an arc that vanishes becomes a segment of
// length 0 at its centre. The box stays.
void apply_compensation(telement& e);

struct tcompensated_joint {
  bool joined = false;  // else a connecting element is needed between the two points
  tpoint end_of_a, start_of_b;
  tpoint previous_end_of_a;  // before compensation
};
// Compensates two elements that follow each other, as far as asked for, and cuts or extends the first to where they
// meet. An element without compensation before one with it takes it over and leads to its start.
tcompensated_joint compensated_joint(telement& a, telement& b, bool compensate_a, bool compensate_b);

}  // namespace kv
