#pragma once
// Turns a part as a machine would: reads the sequence file of an operation and sweeps the outline of its tool over the
// stock. To 0.01 mm,
// - nothing enters the part and its allowance,
// - no rapid move enters material that still stands,
// - nothing is left at any place that the tool could have reached. That is worked out from its nose and its edges
// alone.
#include "cam/lathe/tests/bodies.hpp"
#include "cam/lathe/tests/turnings.hpp"

#include <string>

namespace kv::lathe_test {

// What an operation is to achieve.
struct tgoal {
  tpolygon part;
  tpoint allowance;    // on faces and on radii
  tedge_angles edges;  // of an insert
  tpolygon spared;     // the part with the stock that is not this operation's to take, where there is any
  double steps = 0;    // how much may stay beyond the tool's reach
  tpolygon insert;     // the outline of a special one
};

// The first gouge, the first rapid move through material, and the place where most is left; empty when all is well.
// The records are those of one operation, and the stock loses what it cuts.
std::string judge(const tmoves& records, tbody& stock, const tgoal& goal);
std::string judge(tdocument& drawing, const tlathe_result& operation, const tpolygon& stock, const tgoal& goal);

// Where an offset register puts the tool, as seen from the programmed point: the second puts a blade's other corner
// there.
tpoint register_shift(const telement& move, const tlathe_tool& tool);
// A point where the tool meets the stock on its way. It counts as wider than it is, or as narrower.
std::optional<tpoint> collision(const tlathe_tool& tool, const tpolygon& way, const tbody& stock, double wider);

}  // namespace kv::lathe_test
