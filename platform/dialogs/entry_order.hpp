#pragma once
// How the entries of lists and combos compare and sort, with and without a window.
#include <string_view>

namespace kv {

// Letter case aside.
bool same_entry(std::string_view a, std::string_view b);
// In a sorted list: letter case and accents only decide between texts that are otherwise the same.
bool entry_before(std::string_view a, std::string_view b);

}  // namespace kv
