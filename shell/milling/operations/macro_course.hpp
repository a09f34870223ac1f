#pragma once
// The course of milled holes and threads: one machining for each selected circle, or the selected machining anew, from
// its own circle or from those that are selected with it.
#include "cam/milling/macros/macros.hpp"
#include "shell/milling/operations/operation.hpp"

namespace kv {

struct tmacro {
  tmacro_result (*make)(tdocument&, const tmacro_order&) = nullptr;
  std::vector<tmacro_circle> (*circles)(const tdocument&, const tdrawing_object* machining) = nullptr;
};
void run_macro_operation(tmain_window&, const toperation&, const tmacro&);

inline constexpr int macro_planes = 120;

// What both have: planes, colour, lead radius, start angle, and whose path it is.
void macro_defaults(tdefault_link, tmilling_config&, toperation_values&);

}  // namespace kv
