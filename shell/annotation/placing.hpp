#pragma once
// Texts and dimensions are built apart from the drawing while they follow the cursor, and enter it with the last click.
#include "drawing/text/text_object.hpp"
#include "shell/window/main_window.hpp"

namespace kv {

// To build them in; it has the units of the drawing.
tdocument& draft_document(tmain_window&);
void preview_draft(tmain_window&, const tworking_object&);
// As an object "cota". Its error is shown.
void place_draft(tmain_window&, const tworking_object&);

}  // namespace kv
