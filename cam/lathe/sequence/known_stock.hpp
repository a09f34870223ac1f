#pragma once
// What the drawing tells of the stock.
#include "cam/lathe/sequence/standing_stock.hpp"
#include "drawing/document/document.hpp"

#include <span>

namespace kv {

inline constexpr double drill_play = 0.2;  // so much wider is a drilled hole, so that the next drill gets in

// What stands before the machinings cut it, as far as they tell it themselves: the part under their contours, and what
// they take off. `origin` lies between the drawing's coordinates and those of the sequence.
tstanding_stock stock_known_from(std::span<const tdrawing_object* const> machinings, const tpoint& origin);

}  // namespace kv
