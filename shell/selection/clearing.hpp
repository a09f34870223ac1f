#pragma once
// What most selection commands begin with.
#include "drawing/view/view.hpp"

namespace kv {

void clear_selection(tgraphic_view&);
void clear_selected_objects(tgraphic_view&);  // the construction keeps its marks

}  // namespace kv
