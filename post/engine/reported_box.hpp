#pragma once
#include "common/records/plane_figures.hpp"

namespace kv {

// What a report tells as the extents of the work: all 0 where nothing was machined.
inline tbox reported_box(const tbox& box) { return box.xmin > box.xmax ? tbox{0, 0, 0, 0} : box; }

}  // namespace kv
