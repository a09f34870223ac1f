#pragma once
// One part, repeated over a sheet in columns and rows: where the copies lie, and in which order they are cut.
#include "common/records/telement.hpp"

#include <span>
#include <vector>

namespace kv {

struct tsheet {
  int columns = 0, rows = 0;
  tpoint step;
  bool staggered = false;  // rows lie half a step apart, and every other one is moved by half a step
};

// A run is a row, or a column. Without any of these: the rows from the top down, each from left to right; or the
// columns from the left, each upwards.
struct tsheet_order {
  bool by_columns = false;
  bool alternates = false;       // every run goes back the way of the one before
  bool from_other_side = false;  // the bottom row, or the right column, comes first
  bool first_run_back = false;   // from right to left, or downwards
};

// In the order of cutting; `first` is the place of the part in the bottom left corner.
std::vector<tpoint> sheet_places(const tsheet& sheet, const tsheet_order& order, const tpoint& first);

// Whether what is cut for one part touches or crosses what is cut for another. A part may lie in another's window.
bool parts_meet(const tsheet& sheet, std::span<const telement> cuts);

}  // namespace kv
