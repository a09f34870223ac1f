#pragma once
// Where the moves of a program are, for controls that want to know the size of the stock.
#include "common/geometry/types.hpp"
#include "common/records/telement.hpp"

namespace kv {

// Widens the box by what a record machines, around the program's zero. The ends of operations tell theirs in drawing
// coordinates.
void extend_work_box(tbox& box, const telement& record);

}  // namespace kv
