#pragma once
// Corners that two contours have in common belong to one edge of the wall between them.
#include "cam/wire/chain.hpp"
#include "cam/wire/two_profiles.hpp"

namespace kv {

inline constexpr int common_corners_apart = 494;

// Those of the first contour that the wire passes at another moment than their like on the second, so that half-way
// between the contours the edge is cut off. `matched` are the moves of both as they are cut. Who has tied a corner
// knows where its edge leads.
std::vector<tpoint> corners_cut_apart(const twire_moves& contours, const twire_moves& matched,
                                      std::span<const ttie> ties, bool closed, double height_between);

}  // namespace kv
