#pragma once
// The edges of a region or solid.
#include "exchange/dwg/shapes/shapes.hpp"

#include <optional>
#include <string_view>
#include <vector>

namespace kv::dwg {

// Each once, as a straight, a conic or a spline; edges on other curves are left out. None when the shape is damaged.
std::optional<std::vector<tshape>> solid_edges(std::string_view shape);

}  // namespace kv::dwg
