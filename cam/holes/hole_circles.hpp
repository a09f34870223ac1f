#pragma once
// Holes are drawn as circles of the construction, each with the data of its hole (thole).
#include "common/records/hole_table.hpp"
#include "drawing/view/view.hpp"

#include <bitset>

namespace kv {

// The new elements are selected in place of those that they come from. All answer 0 or 8.
int centre_points_of_circles(tdocument& drawing);  // and of arcs
int circles_at_points(tdocument& drawing, double diameter);
int holes_at_points(tdocument& drawing, const thole_def& hole);

struct thole_collecting {
  bool threads_per_inch = false;      // in place of the pitches of inch sizes
  bool unselect = false;              // circles that contradict an earlier one; a full table then ends the search
  tdrawing_object* object = nullptr;  // all its circles; null = the selected ones of the construction
};
// The distinct holes, by diameter. 0, 436 when circles of one hole have different data, or 467 for more than 64 holes,
// which stay unsorted.
int collect_hole_table(tdocument& drawing, thole_table& table, const thole_collecting& collecting = {});

// In these a circle belongs to the hole of the table that it was gathered into.

// The circles of the object take over which steps leave their hole out.
void copy_cycle_values(const thole_table& table, tdrawing_object& object);
// Draws the selected circles; bit n highlights those of hole n.
void draw_holes_by_type(tgraphic_view& view, const std::bitset<72>& highlighted, const thole_table& table);
// The selected circles take the data of their holes from the edited copy of a table.
int set_hole_data(tdocument& drawing, const thole_table& edited, const thole_table& collected);

}  // namespace kv
