#pragma once
// Milling tools and the wire as meshes, and what they sweep.
#include "shell/simulator/pictures/solids.hpp"
#include "shell/simulator/player/spectator.hpp"

namespace kv {

// Outline of a tool, from the middle of its tip outwards, up and back to the axis: x is the radius, y the height.
struct tprofile_edge {
  tpoint from, to, from_normal, to_normal;
};
using tprofile = std::vector<tprofile_edge>;

// A tool is so many diameters long.
inline constexpr double tool_length = 10;

// What cuts, as far as it is lower than a height above the tip. A round corner has so many bands.
tprofile cutting_profile(const tcutter& cutter, double up_to, int bands = 3);

// As the operator sees it, with its tip at a place.
tmesh visible_tool(const tcutter& cutter, const tspot& tip);
// The profile turned about the upright axis through a tip.
tmesh turned_profile(const tprofile& profile, const tspot& tip);
// All that this passes through on a straight way.
tmesh moved_profile(const tprofile& profile, const tspot& from, const tspot& to);

// The profile across a way: the tip, and the direction to the left of it.
struct tsection {
  tspot tip, left;
};
tmesh swept_section(const tprofile& profile, const tsection& from, const tsection& to);

// The wire where it leaves the stock.
struct twire_line {
  tspot lower, upper;
};
// Of a radius, with half circles round both ends of a short piece of its way; standing still, the wire itself.
tmesh swept_wire(const twire_line& from, const twire_line& to, double radius, int facets_of_end);

}  // namespace kv
