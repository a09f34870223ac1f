#pragma once
// ".trj" files, the trajectories of versions 1.0 and 2.0: records of 42 bytes without a header.
#include "drawing/document/document.hpp"

namespace kv {

// Appends their points, segments and arcs to the construction; those before an error stay. Errors: the file's; 100 for
// a cut record; 256 for a value that is not finite; 8.
int import_trj(tdocument& document, const tpath& path);

}  // namespace kv
