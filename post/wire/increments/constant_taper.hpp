#pragma once
// For a control that follows no programmed taper: the operator sets one angle for a whole operation.
#include "post/wire/wire_report.hpp"

#include <optional>

namespace kv {

// The angle of the wire along a move and its twin, in radians; none where the twin isn't the move shifted sideways.
std::optional<double> constant_taper(const telement& move, const telement& twin, const twire_heights& heights);

// What the operator has to set at the machine. Lengths are millimetres.
struct ttaper_settings {
  double taper = 0;
  double guide_distance = 0, lateral_clearance = 0;
  double contour_height = 0;
  double offset = 0;  // as programmed; negative on the left

  double corrected_offset() const;
  // `unit`: millimetres in that of the report.
  void write_to(twire_report& report, const tui_texts& texts, double unit) const;
};

}  // namespace kv
