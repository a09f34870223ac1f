#pragma once
// Small dialogs that work out a spindle speed or a feed while the operator types. Lengths and feeds are in the units
// that he sees. Each answers its result after OK.
#include "common/dialogs/display_units.hpp"
#include "common/dialogs/ui.hpp"

#include <optional>

namespace kv {

inline constexpr int library_help = 2109;

std::optional<double> calculate_spindle_speed(tui&, const tdisplay_units&, double diameter, double rpm);
// The number of teeth stays for the next call.
std::optional<double> calculate_feed_by_tooth(tui&, const tdisplay_units&, double rpm, double feed, int& teeth);
std::optional<double> calculate_feed_by_revolution(tui&, const tdisplay_units&, double rpm, double feed);

}  // namespace kv
