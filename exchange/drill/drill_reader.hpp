#pragma once
// Drill files: tools with their diameters up to a "%", then tool changes and holes, in plain millimetres.
#include "drawing/document/document.hpp"
#include "exchange/import/import_options.hpp"

namespace kv {

// A hole becomes a circle of the construction, or a point when its tool has no diameter. Slots, routes and repeats are
// passed over, and told as lost lines. Errors: the file's, 8.
tline_result import_drill(tdocument& document, const tpath& path);

}  // namespace kv
