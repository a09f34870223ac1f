#pragma once
// Where the moves of a program are, for controls that want to know the size of the stock.
#include "common/records/plane_figures.hpp"
#include "common/records/telement.hpp"

#include <array>

namespace kv {

// Widens the box by what a record machines, around the program's zero. The ends of operations tell a box, too, but in
// older sequence files it is in drawing coordinates.
void extend_work_box(tbox& box, const telement& record);

// X, Y and Z of two corners of the stock.
struct tstock_box {
  std::array<double, 3> lowest, highest;
};
// It is 10 mm larger than the work on every side but the top.
tstock_box stock_around(const tbox& work, double lowest_z, double highest_z);

}  // namespace kv
