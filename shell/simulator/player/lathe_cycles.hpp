#pragma once
// The moves of a lathe's drilling, tapping and threading cycles.
#include "common/records/lathe.hpp"
#include "shell/simulator/player/motion.hpp"

#include <vector>

namespace kv {

// Each starts where the one before ends. Refuses a thread or a tap without pitch or infeed, and too many passes.
std::vector<ttravel> lathe_cycle_motions(const tlathe_cycle&, const tlathe_tool&);

}  // namespace kv
