#pragma once
// Turns a part as a machine would: reads the sequence file of an operation and sweeps the outline of its tool over the
// stock, in columns of 0.01 mm.
#include "cam/lathe/tests/turnings.hpp"

#include <string>

namespace kv::lathe_test {

using tpolygon = std::vector<tpoint>;
// A profile, closed through further points.
tpolygon polygon(const tmoves& profile, const tpolygon& closing = {});
tpolygon rectangle(const tpoint& a, const tpoint& b);

struct tverdict {
  std::string faults;  // the first gouge and the first rapid move through material, of more than 0.01 mm
  double left = 0;     // area of what stands beyond the part
};
tverdict judge(tdocument& drawing, const tlathe_result& operation, const tpolygon& stock, const tpolygon& part,
               double allowance = 0);

}  // namespace kv::lathe_test
