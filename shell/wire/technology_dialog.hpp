#pragma once
// The passes of wire-EDM paths, and the table of named technologies below them.
#include "common/dialogs/display_units.hpp"
#include "common/dialogs/ui.hpp"
#include "common/records/wire_parameters.hpp"

#include <span>

namespace kv {

struct tcut_technology {
  std::string name;
  int closure = 0;      // of its contour
  bool is_new = false;  // it gets all that the dialog shows, but a side that fits its own contour
  tedm_technology technology;
};

// Shows the technology of the first; what the operator changes goes to all. False when cancelled; they stay then.
bool edit_edm_technology(tui&, const tdisplay_units&, std::span<tcut_technology> cuts);

}  // namespace kv
