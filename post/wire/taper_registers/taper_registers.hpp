#pragma once
// Inclined cuts for a control that keeps the slope of the wire in two registers, A1 and A2.
#include "common/records/wire_edm.hpp"

#include <array>
#include <optional>

namespace kv {

struct ttaper_choice {
  int number = 0;                   // for the A word; 0 is upright, 41 an arc with the same radius in both contours
  std::optional<double> new_slope;  // that the register must get first
};

class ttaper_registers {
 public:
  // Refuses a move along which the slope changes, unless it is a line that leads in or out.
  ttaper_choice choose(const telement& move, const telement& twin, const twire_heights& heights);
  void forget() { slopes_ = {}; }

 private:
  std::array<std::optional<double>, 2> slopes_;
};

}  // namespace kv
