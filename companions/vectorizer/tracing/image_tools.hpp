#pragma once
// What makes a scan fit for tracing.
#include "platform/base/bitmap.hpp"
#include "platform/gui/pixels.hpp"

namespace kv {

inline constexpr std::uint32_t black_pixel = 0, white_pixel = 0xFFFFFF;

// Row by row, each pixel takes the colour of most of its eight neighbours, as they are by then: white, or black for any
// other. A tie leaves it, and so are the first two rows and columns left. Around the image it is white.
void clean_image(tbitmap&);
void mirror_left_right(tbitmap&);
void mirror_top_bottom(tbitmap&);
void invert_colours(tbitmap&);
// As much of the square as lies in the image.
void paint_square(tbitmap&, tscreen_point top_left, int side, std::uint32_t pixel);

}  // namespace kv
