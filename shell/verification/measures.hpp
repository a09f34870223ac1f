#pragma once
// Lengths and points as text, in the operator's units and with their decimals.
#include "common/records/plane_figures.hpp"
#include "drawing/document/units.hpp"

#include <string>

namespace kv {

std::string length_text(const tunits&, double millimetres);
// "12.500,-3.000", as a dialog reads a point.
std::string coordinates_text(const tunits&, const tpoint&);
void copy_point_coordinates(const tunits&, const tpoint&);

}  // namespace kv
