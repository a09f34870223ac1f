#pragma once
// The passes of a wire-EDM path, and the table of named technologies below them.
#include "common/dialogs/display_units.hpp"
#include "common/dialogs/ui.hpp"
#include "common/records/wire_parameters.hpp"

namespace kv {

// For a path of that closure; a technology without a side gets the one that fits. False when cancelled; it stays then.
bool edit_edm_technology(tui&, const tdisplay_units&, tedm_technology& technology, int closure);

}  // namespace kv
