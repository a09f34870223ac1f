#pragma once
// How the operator of a drawing sees lengths, angles and cutting speeds.
#include "common/geometry/scalar.hpp"
#include "common/records/plane_figures.hpp"

#include <array>
#include <string>

namespace kv {

struct tdisplay_units {
  // What one displayed unit is: millimetres, radians, metres per minute.
  double length = 1, angle = pi / 180, speed = 1;
  int length_decimals = 3, angle_decimals = 3, speed_decimals = 1;
  tpoint origin;  // coordinates are shown relative to it
  // Length, angle, angle and length, length per minute, length per turn, cutting speed.
  std::array<std::string, 6> names;
};

}  // namespace kv
