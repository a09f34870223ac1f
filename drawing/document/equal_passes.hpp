#pragma once
// Equal passes between the top and the bottom of a milling.
#include "drawing/document/object.hpp"

namespace kv {

// Makes the largest pass depth in the parameters of the milling, a double at byte 64, the one that fits, in whole
// thousandths. The bottom stays exact; the top moves by the rounding.
void depth_passes(double bottom, double& top, tparameters& milling);

}  // namespace kv
