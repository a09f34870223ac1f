#pragma once
// Writes the points, segments, arcs and circles of the construction, of contours, texts and dimensions as the entities
// of a DXF text file, each at the height of its object.
#include "drawing/document/document.hpp"

namespace kv {

// 0, the file's error or 8; after an error an older file stands as it was.
int export_dxf(const tdocument& document, const tpath& path, int decimals = 16);

}  // namespace kv
