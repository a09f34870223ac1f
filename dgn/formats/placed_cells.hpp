#pragma once
// How V7 stores shared cells is not published, so none is trusted that doesn't come to lie in its own box.
#include "dgn/formats/stored_elements.hpp"

namespace kv::dgn {

// Takes the matrix of each placed cell by rows or, if only that fits, by columns. A cell that fits neither way, or has
// no definition, is left out with error 480. The splines are assembled before.
void check_placed_cells(trow& row);

}  // namespace kv::dgn
