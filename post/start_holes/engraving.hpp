#pragma once
// Holes in a row along contours, so that a drill engraves them. Moves are collected into a chain up to a sharp corner;
// each chain gets a hole at both ends, and others between them at equal distances below the pitch.
#include "common/records/telement.hpp"

#include <functional>
#include <optional>
#include <vector>

namespace kv {

class tdrilled_engraving {
 public:
  static constexpr int most_holes = 1'000'000;

  // The pitch is above 0. More than the most holes in all are refused.
  tdrilled_engraving(double pitch, std::function<void(const tpoint&)> drill);

  void collect(const telement& move);
  void flush();  // the chain ends here

 private:
  // Drills along a move from so far behind its start, and tells how far behind its end the next hole is due.
  double drill_along(const telement& move, double carry, double step);
  void drill_at(const tpoint& place);

  const double pitch_;
  const std::function<void(const tpoint&)> drill_;
  std::vector<telement> chain_;
  std::optional<tpoint> last_place_, end_before_;  // of the chain before; no hole comes near it
  int holes_ = 0;
};

}  // namespace kv
