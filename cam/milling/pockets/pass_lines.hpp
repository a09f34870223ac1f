#pragma once
// Where upright lines cross the loops around an area, and the passes that lie between these crossings.
#include "cam/rings/loop.hpp"

#include <cstddef>
#include <optional>
#include <vector>

namespace kv {

struct tpass_lines {
  double x0 = 0, step = 0;  // line k lies at x0 + k * step
  int first = 0, last = 0;
  double x(int line) const { return x0 + line * step; }
};

struct tpass_end {
  std::size_t loop = 0;
  double place = 0;
  int line = 0;
  tpoint point;
  std::size_t preceding = 0, following = 0;  // along its loop
  std::size_t partner = 0;                   // the other end of its pass
};
// Loop by loop, in the order along each. A loop that touches a line and turns back doesn't cross it; one that runs
// along it for a while crosses where it arrives. None when they are too many.
std::optional<std::vector<tpass_end>> pass_ends(const std::vector<tloop>& loops, const tpass_lines& lines);

}  // namespace kv
