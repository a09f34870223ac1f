#pragma once
// The picture of an entity says what a program shall draw that doesn't know its kind.
#include "exchange/dwg/file/version.hpp"
#include "exchange/dwg/shapes/shapes.hpp"

#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace kv::dwg {

// Its curves, as straights and conics. They lie on the entity's layer until the picture names another of the table.
// None when it is damaged.
std::optional<std::vector<tfigure>> picture_curves(std::string_view picture, tversion version, thandle layer,
                                                   std::span<const thandle> layer_table);

}  // namespace kv::dwg
