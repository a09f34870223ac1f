#pragma once
// The statements of a VDA-FS file, as far as they hold point sets: records of 80 columns, with or without line ends.
#include "drawing/curves/spline.hpp"
#include "exchange/import/line_reader.hpp"

#include <functional>

namespace kv {

// Hands over every point. 0, the file's error, or 425 for a line that should hold a point.
int read_vda_points(tline_reader& lines, const std::function<void(const tpoint3&)>& take);

}  // namespace kv
