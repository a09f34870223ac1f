#pragma once
// Reads the points, lines, arcs, polylines, conics and splines of an IGES file into the construction, in millimetres.
#include "drawing/view/view.hpp"
#include "exchange/import/import_options.hpp"

namespace kv {

// The planes show (x, y), (x, z) and (-z, y); arcs that don't lie parallel to the plane are left out. What was read
// before an error stays. Errors: the file's; 100 when it has no global section, is damaged or breaks off; 8.
int import_iges(tgraphic_view& view, const tpath& path, const timport_options& options);

}  // namespace kv
