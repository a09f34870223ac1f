#pragma once
// The dialog of a gear, with those for its diameters, radii and measurements, and its table of data.
#include "common/dialogs/display_units.hpp"
#include "common/dialogs/ui.hpp"
#include "drawing/gears/gear_data.hpp"

namespace kv {

inline constexpr int gear_help = 150;

// False when it is cancelled; the gear is of no use then.
bool ask_for_gear(tui&, const tdisplay_units&, tgear_data&);
void show_gear_report(tui&, const tdisplay_units&, const tgear_data&);

// The smallest error that can be asked for has a place more than lengths are usually shown with.
int gear_error_decimals(const tdisplay_units&);

}  // namespace kv
