#pragma once
// Finding and replacing.
#include "companions/editor/text/edited_text.hpp"

#include <string>

namespace kv {

struct tsearch {
  std::string wanted;
  bool match_case = false, whole_word = false, upward = false;
};

// Selects the next match from the selection on, or the last one before it. False when there is none.
bool find_next(tedited_text&, const tsearch&);
// Puts the replacement into the place of a selected match. Anything else that is selected stays, and the next match is
// selected. False when there is none.
bool replace_or_find(tedited_text&, const tsearch&, std::string_view replacement);
// From the start of the text on, as one change. Answers how many there were.
int replace_all(tedited_text&, const tsearch&, std::string_view replacement);

}  // namespace kv
