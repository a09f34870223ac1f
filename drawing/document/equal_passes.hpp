#pragma once
// Equal passes between the top and the bottom of a milling.
#include "common/records/milling_parameters.hpp"

namespace kv {

// Makes the largest pass depth of the milling the one that fits, in whole thousandths, and answers the number of
// passes: at least 1, and the largest int for more than that or for heights that are no numbers. The bottom stays
// exact; the top moves by the rounding.
int depth_passes(double bottom, double& top, tmilling_parameters& milling);

}  // namespace kv
