#pragma once
#include "drawing/view/view.hpp"

#include <span>

namespace kv {

// Puts them behind the elements of the construction. 0, or 8 with nothing changed.
int add_to_construction(tgraphic_view&, std::span<const telement>);

}  // namespace kv
