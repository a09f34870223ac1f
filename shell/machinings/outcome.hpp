#pragma once
// What the milling commands share: their questions, what follows a change, and their end.
#include "drawing/document/sets.hpp"
#include "shell/window/main_window.hpp"

#include <cstdint>
#include <string_view>

namespace kv {

class tdrawing_object;

// Asks a UI text with Yes and No.
bool agrees(tui&, int question);
// Whether a machining may have a compensation that lies on the wrong side for its kind of profile.
bool agrees_to_wrong_side(tui&, std::string_view machining);

// All elements, or those of some kinds.
void recolour(tdrawing_object&, tcolors, telement_kinds = {});

// Takes a machining that was made anew out of its sequences, and writes these again. Their names stay out of the index,
// so that no post-processor offers them before the operator has looked at them. The first message number.
int leave_sequences(tmain_window&, std::int32_t id);

// The marks of an error stay in the drawing as long as its message does, those of a warning for good.
void show_outcome(tmain_window&, int error, int warning = 0);

}  // namespace kv
