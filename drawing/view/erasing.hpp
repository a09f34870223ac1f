#pragma once
#include "drawing/view/view.hpp"

namespace kv {

// Erasing leaves gaps in what lay below. A new picture mends them, unless it would keep the operator waiting.
void mend_erased_picture(tgraphic_view& view);

}  // namespace kv
