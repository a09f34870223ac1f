#pragma once
// What a turning tool cuts with.
#include "cam/paths/moves.hpp"
#include "common/records/lathe_parameters.hpp"

namespace kv {

// The circles with which a tool cuts, about the programmed point. A blade has one at each corner.
struct tnoses {
  std::vector<tpoint> centres;
  double radius = 0;
};
tnoses noses_of(const tlathe_params& tool);

}  // namespace kv
