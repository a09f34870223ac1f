#pragma once
// Reads the points, lines, arcs, circles, polylines, ellipses, splines and inserted blocks of a DXF text file.
#include "drawing/view/view.hpp"
#include "exchange/import/import_options.hpp"
#include "exchange/import/layers.hpp"

namespace kv {

// The view only shows the progress; apply_layer_choice() brings the elements into it. Errors: the file's; 100 when it
// breaks off or has no entities; 106 for a text in place of a number; 349 at the 10,001st block; 8.
tlayered_import import_dxf(tgraphic_view& view, const tpath& path, const timport_options& options);

}  // namespace kv
