#pragma once
// Holes and threads that are milled: one machining for each selected circle of the construction, named after its
// centre.
#include "cam/warnings.hpp"
#include "common/records/milling_parameters.hpp"
#include "drawing/document/document.hpp"

#include <vector>

namespace kv {

struct tmacro_circle {
  tpoint centre;
  double radius = 0;
  double core_radius = 0;  // of a hole that is there already
};
// The selected ones, or the one that a machining was made from. Of concentric circles the largest is the hole, the
// smallest a hole that is there already.
std::vector<tmacro_circle> holes_to_mill(const tdocument& drawing, const tdrawing_object* machining);
std::vector<tmacro_circle> threads_to_mill(const tdocument& drawing, const tdrawing_object* machining);

struct tmacro_order {
  tmilling_parameters parameters;
  double top = 0, bottom = 0;
  std::uint8_t colour = 0;
  double chord_tolerance = 0.005;  // of tapered threads
  // Made again with the parameters, in place of the selected circles. It is deleted once the new one stands.
  tdrawing_object* remake = nullptr;
  bool from_selection = false;  // it is made again from the selected circles
};

struct tmacro_result {
  std::vector<tdrawing_object*> paths;
  int error = 0;  // of the first circle that failed; the others are made
  twarnings warnings;
};

// Errors: 391 for a hole not larger than the lead arc, 442 where the tool has no room, those of the lead moves. Warning
// 1257: little room to ramp.
tmacro_result milled_hole_macro(tdocument& drawing, const tmacro_order& order);
// The same errors, and 327 when the top is not above the bottom.
tmacro_result thread_milling_macro(tdocument& drawing, const tmacro_order& order);

}  // namespace kv
