#pragma once
// What a file leaves to its reader to work out about splines.
#include "exchange/import/curves.hpp"

#include <vector>

namespace kv::dwg {

struct tfit_points {
  // By how much the parameter grows from point to point.
  enum class tsteps { chord, root_of_chord, even };

  std::vector<tpoint3> points;
  tpoint3 start_tangent, end_tangent;  // derivatives by the parameter; all 0 for none
  tsteps steps = tsteps::chord;
  bool closed = false;
};

// The cubic spline through them that is twice differentiable. An end without a tangent has no bend, which is not how
// spline_init_fit ends.
tnurbs fitted_spline(tfit_points fit);

// Within 1e-5 of some plane.
bool is_planar(const tnurbs& spline);

// What lies between two of its points, in its own direction. On a closed one that may be two stretches, before and
// behind its seam. None of a spline that spline_init_nurbs refuses.
std::vector<tnurbs> stretches_between(tnurbs spline, const tpoint3& from, const tpoint3& to);

}  // namespace kv::dwg
