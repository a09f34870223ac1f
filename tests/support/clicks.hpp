#pragma once
// The mouse of a main window inside the test program.
#include "drawing/display/graphics_device.hpp"
#include "shell/window/mouse.hpp"

namespace kv {

inline void click(tmain_window& main, const tpoint& point, tmouse::taction action = tmouse::taction::left_down) {
  handle_mouse(main, {.action = action, .at = main.drawing().world_to_screen_opt(point, false)});
}
inline void right_click(tmain_window& main) { click(main, {}, tmouse::taction::right_down); }

}  // namespace kv
