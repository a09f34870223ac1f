#pragma once
// Half the section of what stands on a lathe, in columns along the spindle. The outlines are convex, with their corners
// in order.
#include "common/records/plane_figures.hpp"

#include <vector>

namespace kv {

using toutline = std::vector<tpoint>;

// What a tool sweeps on its way straight from one place to another.
toutline swept_outline(const toutline& tool, const tpoint& from, const tpoint& to);

class tstanding_stock {
 public:
  tstanding_stock() = default;
  // Nothing stands yet, and never anything beyond these ends.
  tstanding_stock(double from, double to);

  // Fills an outline, or takes it away.
  void set(const toutline& outline, bool stands);
  // The outline counts as so much wider to all sides, or as narrower, when that is less than 0; by a column at least.
  bool meets(const toutline& outline, double wider) const;

 private:
  using tcolumn = std::vector<double>;  // the heights at which material begins and ends, by turns
  // The heights between which an outline lies, from a column on.
  struct tspans {
    int first = 0;
    std::vector<double> low, high;
  };
  tspans spans_of(const toutline& outline) const;
  static bool stands_between(const tcolumn& column, double low, double high);

  double width_ = 1, start_ = 0;
  std::vector<tcolumn> columns_;
};

}  // namespace kv
