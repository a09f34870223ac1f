#pragma once
// The cuts of a roughing region, level by level.
#include "cam/lathe/frame/stretches.hpp"
#include "cam/lathe/roughing/region.hpp"

namespace kv {

// From where the boundary goes down through a level to where it comes up again.
struct tlevel_cut {
  tplace_on_path from, to;
  int level = 0;
  std::vector<std::size_t> below;  // the cuts of the next level that this one lays open, in the way of the cuts
};

struct tlevel_plan {
  tmoves boundary;  // from its top around the region; flag_joint marks the stock
  double depth = 0;
  std::vector<tlevel_cut> cuts;  // the first is none: it lies on top, around all others

  bool is_on_stock(const tplace_on_path& place) const { return test_element_flag(boundary[place.element], flag_joint); }
};

// In equal passes near the depth. What lies on a level counts as below it, so that a cut runs along a flat there.
tlevel_plan find_level_crossings(const troughing_region& region, double depth);

}  // namespace kv
