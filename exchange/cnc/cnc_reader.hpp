#pragma once
// Reads the tool path of a CNC program back as segments and arcs of the construction.
#include "drawing/document/document.hpp"
#include "exchange/import/import_options.hpp"

namespace kv {

// The format counts from 1, see cnc_formats.hpp. Words that are not known are passed over; those that the drawing would
// need are told as lost lines. Errors: the file's; 256 for a format that doesn't exist; 8.
tline_result import_agie(tdocument& document, const tpath& path, int format, bool with_rapids);

}  // namespace kv
