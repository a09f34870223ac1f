#pragma once
// The shape of a turning tool, about its reference point.
#include "common/records/lathe.hpp"
#include "shell/simulator/player/motion.hpp"

#include <vector>

namespace kv {

// Chains of points; one that is open at the back counts as closed where it cuts.
using tlathe_outline = std::vector<std::vector<tspot>>;
// Empty for measures that give no tool. Throws 358 when the drawing of a special insert can't be read.
tlathe_outline lathe_outline(const tlathe_tool& tool, double tolerance);

}  // namespace kv
