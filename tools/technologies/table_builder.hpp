#pragma once
// A table of wire-EDM technologies from the programs that a machine has written.
#include "platform/files/path.hpp"

#include <iosfwd>

namespace kv {

// Writes "tecno.ero" into a folder, with a section for each of its "*.nc" files, and tells how that went. False when
// a file could not be read or the table not be written. An empty one takes the place of none.
bool build_technology_table(const tpath& folder, std::ostream& console);

}  // namespace kv
