#pragma once
// The commands that draw curves: points along a figure, and the curve through points as segments and arcs.
#include "drawing/curves/approximation.hpp"
#include "drawing/view/view.hpp"

#include <optional>

namespace kv {

// Points come as an object "Pontos". Each point holds its distance along them and, at the ends of some curves, the
// direction that the curve shall have there.
struct tmade_points {
  tdrawing_object* object = nullptr;
  int error = 0;  // 8 when the memory does not suffice; then there is no object
};

// The quarter of an ellipse from its right to its top. Width and height are those of the whole; at least one interval.
tmade_points create_points_on_curve(tgraphic_view& view, const tpoint& centre, double width, double height,
                                    int intervals);

// A spiral: the radius grows evenly with the angle. Asked for, the curve leaves or arrives square to the radius.
struct tcam_profile {
  tpoint centre;
  double start_radius = 0, end_radius = 0;
  double start_angle = 0, end_angle = 0;
  double angle_step = 0;  // 0: 10 degrees, and the selection is lifted
  bool start_tangent = false, end_tangent = false;
};
tmade_points create_cam_points(tgraphic_view& view, const tcam_profile& cam);

// Puts the smooth curve through the points of a point object behind the elements of the target, null for the
// construction object, and lifts the selection of the points. Three points without directions give one arc. 0, or error
// 336 for fewer than two points, 290 when they allow no curve, 8 when the memory does not suffice.
int spline_command(tgraphic_view& view, tdrawing_object& points, const tapproximation& settings,
                   tdrawing_object* target = nullptr, bool draw = true);

}  // namespace kv
