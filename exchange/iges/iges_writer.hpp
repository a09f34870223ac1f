#pragma once
// Writes the points, segments, arcs and circles of the construction and of contours as an IGES file: in millimetres, at
// the height 0.
#include "drawing/document/document.hpp"
#include "platform/base/time.hpp"

#include <string_view>

namespace kv {

// `changed` is when the drawing last was. 0, the file's error or 8; after an error an older file stands as it was.
int export_iges(const tdocument& document, const tpath& path, std::string_view company, const tdate_time& changed);

}  // namespace kv
