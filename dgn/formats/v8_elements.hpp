#pragma once
// One element of a V8 file, from its bytes.
#include "dgn/formats/stored_elements.hpp"

#include <optional>

namespace kv::dgn {

// Appends it to the row; one that is shorter than what it claims to hold is left out, with error 100.
void add_v8_element(std::string_view bytes, trow& row);

// The header of the file's own table of levels; attached files have theirs, with the same numbers.
bool is_own_level_table(std::string_view bytes);
// None for any other component of such a table.
std::optional<tlevel> level_of(std::string_view bytes);

}  // namespace kv::dgn
