#pragma once
// Ellipses, parabolas and hyperbolas that are given by their equation.
#include "exchange/import/curves.hpp"

#include <vector>

namespace kv {

// a x² + b xy + c y² + d x + e y + f = 0
struct tconic {
  double a = 0, b = 0, c = 0, d = 0, e = 0, f = 0;
};

// The arc between two of its points as exact pieces at the height z. An ellipse runs counter-clockwise, all round when
// the points are one, and its pieces meet where it reaches farthest along the axes. None for a degenerate conic.
std::vector<tnurbs> conic_pieces(tconic conic, const tpoint& start, const tpoint& end, double z);

}  // namespace kv
