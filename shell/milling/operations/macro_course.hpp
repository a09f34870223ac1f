#pragma once
// The course of milled holes and threads: one machining for each selected circle, or the selected machining anew.
#include "cam/milling/macros/macros.hpp"
#include "shell/milling/operations/operation.hpp"

namespace kv {

using tmacro = tmacro_result (*)(tdocument&, const tmacro_order&);
void run_macro_operation(tmain_window&, const toperation&, tmacro);

inline constexpr int macro_planes = 120;

// What both have: planes, colour, lead radius, start angle, and whose path it is.
void macro_defaults(tdefault_link, tmilling_config&, toperation_values&);

}  // namespace kv
