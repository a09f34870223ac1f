#pragma once
// The points at which the elements of a path begin and end.
#include "drawing/view/view.hpp"

namespace kv {

struct tpath_points {
  double continuity = 0;  // a longer way to the end of a segment is a series of its own
  bool arc_midpoints = false;
  bool in_construction = false;  // loose points; else series "Ordem", each with its linking path
};
// 0, or 8 with the drawing as it was.
int make_path_points(tgraphic_view& view, const tdrawing_object& path, const tpath_points& options);

}  // namespace kv
