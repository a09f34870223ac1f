#pragma once
// How the entries of sorted lists follow each other, with and without a window.
#include <string_view>

namespace kv {

// Letter case and accents only decide between texts that are otherwise the same.
bool entry_before(std::string_view a, std::string_view b);

}  // namespace kv
