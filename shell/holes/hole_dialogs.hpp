#pragma once
// The dialogs that give holes their data. Pitches are millimetres, of inch sizes too.
#include "common/dialogs/display_units.hpp"
#include "common/dialogs/ui.hpp"
#include "common/records/hole_table.hpp"

#include <bitset>
#include <functional>
#include <optional>

namespace kv {

using thole_numbers = std::bitset<72>;  // bit n for hole n of a table

// Type, heights, thread and chamfer of every hole of a table that isn't empty; none when cancelled. `highlight` hears
// of the holes that the operator has selected.
std::optional<thole_table> edit_hole_types(tui&, const tdisplay_units&, thole_table holes,
                                           const std::function<void(const thole_numbers&)>& highlight);

// A tapped hole with one of the threads that have a designation; none when cancelled.
std::optional<thole_def> choose_conical_thread(tui&, const tdisplay_units&);

}  // namespace kv
