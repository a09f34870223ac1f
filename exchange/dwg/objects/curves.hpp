#pragma once
// The entities that are one shape, told by their own data alone.
#include "exchange/dwg/file/fields.hpp"
#include "exchange/dwg/shapes/shapes.hpp"

#include <vector>

namespace kv::dwg {

// What they answer is of no use when the fields have failed.
tstraight read_line(tfields& data);
tconic read_circle(tfields& data);
tconic read_arc(tfields& data);
tconic read_ellipse(tfields& data);
tpolyline read_light_polyline(tfields& data);
tnurbs read_spline(tfields& data);
tpolyline read_quadrangle(tfields& data);         // its outline
std::vector<tstraight> read_face(tfields& data);  // its visible edges
tinsert read_insert(tfields& data, thandle block);

}  // namespace kv::dwg
