#pragma once
// The holes that a program has drilled, so that it drills none twice.
#include "common/records/plane_figures.hpp"

#include <cstdint>
#include <unordered_map>

namespace kv {

class tdrilled_holes {
 public:
  // False, and it isn't kept, when an earlier one lies closer than 0.1. Refuses a place that no machine can reach.
  bool add(const tpoint& hole);

 private:
  std::unordered_multimap<std::int64_t, tpoint> by_square_;  // of 1 mm
};

}  // namespace kv
