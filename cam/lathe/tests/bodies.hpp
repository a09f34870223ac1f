#pragma once
// The geometry that the judge of turning stands on. It calls nothing of what it judges.
#include "cam/paths/moves.hpp"

#include <optional>
#include <vector>

namespace kv::lathe_test {

inline constexpr double accuracy = 0.01;

using tpolygon = std::vector<tpoint>;

// A profile, closed through further points.
tpolygon polygon(const tmoves& profile, const tpolygon& closing = {});
tpolygon rectangle(const tpoint& a, const tpoint& b);
tpolygon turned(tpolygon points, double angle);

// --- convex polygons, counter-clockwise

tpolygon hull(tpolygon points);
// About the origin.
tpolygon ellipse(const tpoint& half_axes);
// All sums of a point of each.
tpolygon sum_of(const tpolygon& a, const tpolygon& b);
tpolygon shrunk(const tpolygon& convex, double distance);

// What stays of the plane when a convex tool that has no upper end comes down wherever it can, as long as its guard
// keeps off the part; with a margin around it.
tpolygon out_of_reach(const tpolygon& part, const tpolygon& tool, const tpolygon& guard, double margin);

// Material, in columns as wide as the accuracy.
class tbody {
 public:
  explicit tbody(const tpolygon& outline);
  // A point that both have.
  std::optional<tpoint> meeting(const tpolygon& convex) const;
  void remove(const tpolygon& convex);
  // The middle of the highest piece of a column that the other doesn't hold.
  std::optional<tpoint> point_outside(const tbody& other) const;

 private:
  struct tspan {
    double low = 1e37, high = -1e37;
  };
  using tcolumn = std::vector<tspan>;
  static void cut(tcolumn& material, const tspan& tool);
  void each_column(const tpolygon& convex, const auto& visit) const;

  long first_ = 0;
  std::vector<tcolumn> columns_;
};

}  // namespace kv::lathe_test
