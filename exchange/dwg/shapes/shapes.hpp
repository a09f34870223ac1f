#pragma once
// The few shapes that all entities come down to, in the coordinates of their block.
#include "exchange/dwg/file/bits.hpp"
#include "exchange/dwg/shapes/space.hpp"
#include "exchange/import/curves.hpp"

#include <optional>
#include <variant>
#include <vector>

namespace kv::dwg {

struct tstraight {
  tpoint3 start, end;
};

// Circles, ellipses and their arcs: t rises from the start, through a whole turn if need be, to the end.
struct tconic {
  tpoint3 centre, major, minor;
  double start = 0, end = 0;

  tpoint3 at(double t) const { return centre + std::cos(t) * major + std::sin(t) * minor; }
};

struct tvertex {
  tpoint3 point;
  double bulge = 0;  // of the piece that leaves it, positive counter-clockwise about the normal
};

struct tpolyline {
  std::vector<tvertex> vertices;
  tpoint3 normal = world_z;  // of unit length
  bool closed = false;

  std::size_t piece_count() const { return vertices.empty() || closed ? vertices.size() : vertices.size() - 1; }
  const tpoint3& end_of(std::size_t piece) const { return vertices[(piece + 1) % vertices.size()].point; }
};

struct tinsert {
  thandle block = 0;
  tpoint3 point, scales, normal;
  double rotation = 0;  // about the normal, after the scales
};

using tshape = std::variant<tpoint3, tstraight, tconic, tpolyline, tnurbs, tinsert>;

struct tfigure {
  tshape shape;
  thandle layer = 0;
};

// Counter-clockwise about the normal, with angles in its own system.
tconic circular_arc(const tpoint3& centre, double radius, const tpoint3& normal, double start, double end);
tconic elliptic_arc(const tpoint3& centre, const tpoint3& major, const tpoint3& normal, double ratio, double start,
                    double end);
// None for points on one line.
std::optional<tconic> arc_through(const tpoint3& start, const tpoint3& between, const tpoint3& end);
// The t of a point that lies on it.
double parameter_on(const tconic& conic, const tpoint3& point);

// A straight or a conic. A clockwise arc comes as the counter-clockwise one from its end.
tshape piece_of(const tpolyline& polyline, std::size_t piece);
// Straights, conics and splines are moved exactly by any matrix; it moves no others.
void move_curve(tshape& shape, const tsystem& matrix);

}  // namespace kv::dwg
