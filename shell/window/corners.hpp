#pragma once
// Modes whose two clicks span a part of the screen: a window to select in or to zoom to, the way of a pan.
#include "shell/window/modes.hpp"

#include <optional>

namespace kv {

// The click of the first stage: it becomes the first anchor, as it is seen, and the next stage begins.
void take_first_corner(tmain_window&, const tmouse&);
tscreen_point first_corner_on_screen(tmain_window&);

// Who knows the snap modes tells which point of the drawing a click stands for, if it is another than its own.
struct tclick_snap {
  explicit tclick_snap(std::optional<tpoint> (*snap)(tmain_window&, tscreen_point click));
};

}  // namespace kv
