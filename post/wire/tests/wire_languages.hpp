#pragma once
// Wire-EDM programs in the words that tests/support/control.hpp reads.
#include "post/wire/tests/wire_control.hpp"

namespace kv {

// The lines without comments and blanks. Where one tells the moves of both guides in its own way, it is that of this
// guide; else it can have words for the other one, too.
std::vector<std::string> as_iso_words(const std::string& program, const twire_dialect& dialect, tguide guide);

}  // namespace kv
