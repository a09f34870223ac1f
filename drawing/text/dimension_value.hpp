#pragma once
// What a dimension says.
#include "drawing/text/dimension.hpp"

#include <string>

namespace kv {

// "12.5" in the unit that is set.
std::string length_text(double length, const tdim_settings& settings, const tunits& units);
// "45°", "30°30'12"", or in radians or grads without a sign.
std::string angle_text(double angle, const tdim_settings& settings, const tunits& units);

}  // namespace kv
