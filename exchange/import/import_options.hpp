#pragma once
// What the operator decides about the reading of another program's drawing.
#include "exchange/import/lost_lines.hpp"

#include <cstdint>
#include <optional>

namespace kv {

// The plane of the file that becomes the drawing's. Which axis runs where differs from format to format.
enum tplano_dxf : std::uint8_t { pd_xy = 1, pd_xz, pd_yz };

// Which splines are read: none, the planar ones, or all, flattened.
enum tle_spline : std::uint8_t { ls_nao, ls_planar, ls_naoplanar };

struct timport_options {
  tplano_dxf plane = pd_xy;
  tle_spline curves = ls_planar;
  double deviation = 0.005;  // of arcs and lines from the curve that they stand for
  bool simplify = true;      // joins those of a spline where they lie on one line or circle
};

// How the reading of a text file ended.
struct tline_result {
  int error = 0;
  std::optional<int> lines;  // read until then
  tlost_lines lost = {};     // after which the rest is drawn
};

}  // namespace kv
