#pragma once
// The curves of outline letters as arcs that join smoothly.
#include "common/records/telement.hpp"
#include "drawing/text/outline_font.hpp"

#include <span>
#include <vector>

namespace kv {

// Segments and arcs that keep within the tolerance of curves that follow each other smoothly. Where they are fitted to
// the curves they leave their direction by no more than the kink, in degrees.
std::vector<telement> arcs_along(std::span<const tbezier> curves, double tolerance, double kink = 0.1);

}  // namespace kv
