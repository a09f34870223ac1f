#pragma once
// What the cycles of each lathe are told, against the thread or hole that is drawn: where it begins and ends, how wide
// and how deep it is, its pitch, pecks and feed.
#include "common/records/lathe.hpp"
#include "post/lathe/tests/lathe_control.hpp"

#include <span>

namespace kv {

struct tdrawn_cycle {
  tlathe_cycle cycle;
  tlathe_tool tool;
  double x_factor = 1;  // of a diameter in a program, negative for tools in front of the spindle
};

// The blocks are those of its operation. Answers the one that calls the cycle last; none when it is made by moves.
const tcycle_block* judge_cycle(std::string_view machine, std::span<const tcycle_block> blocks,
                                const tdrawn_cycle& drawn);

}  // namespace kv
