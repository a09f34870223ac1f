#pragma once
// A wire-EDM machine's technology file, ".tec", as a section of the system's table.
#include "common/dialogs/ui.hpp"
#include "platform/files/path.hpp"

namespace kv {

inline constexpr std::string_view technology_table = "bib/tecno.ero";

// Shows what the file holds, and writes it under the name that the operator chooses.
void import_technology(tui&, const tpath& file);

}  // namespace kv
