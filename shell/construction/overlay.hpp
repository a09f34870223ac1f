#pragma once
// What a mode shows on top of the drawing: the elements that it has picked, and a figure that follows the cursor. None
// of it is in the document, so no file and no other command meets it. It outlasts every change of the view.
#include "common/records/telement.hpp"
#include "shell/window/main_window.hpp"

#include <span>

namespace kv {

void highlight_element(tmain_window&, const telement&, double z);
void remove_last_highlight(tmain_window&);
// In place of the one before; an empty one hides it.
void show_preview(tmain_window&, std::span<const telement> figure);
void clear_overlay(tmain_window&);

}  // namespace kv
