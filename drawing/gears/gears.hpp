#pragma once
// Gears and racks as contours of segments and arcs. Each is a new, selected path. The answer
// is a message number; after an error the drawing is as before.
#include "drawing/gears/gear_data.hpp"
#include "drawing/view/view.hpp"

#include <string_view>

namespace kv {

inline constexpr std::string_view gear_name = "Engrenagem", rack_name = "Cremalheira";

namespace fault {
inline constexpr int root_radius_too_large = 401, tip_radius_too_large = 402, root_not_below_tip = 403,
                     pointed_tooth = 404;
}

// Closed and counter-clockwise, from the middle of a gap on. It takes the place of `replaced`, if there is one.
int make_gear(tgraphic_view& view, const tgear_data& gear, tdrawing_object* replaced = nullptr);

struct track_data {
  double module = 1;
  int teeth = 2;
  double pressure_angle = std::numbers::pi / 9;
  double top_radius = 0, bottom_radius = 0;
};
// Open, from left to right, with its root line on the x axis and its middle at x = 0.
int make_rack(tgraphic_view& view, const track_data& rack);

}  // namespace kv
