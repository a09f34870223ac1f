#pragma once
// Reads the lines, shapes, arcs, ellipses, curves, B-splines and cells of a DGN file, V7 or V8.
#include "exchange/import/import_options.hpp"
#include "exchange/import/layers.hpp"

namespace kv {

// In master units. A layer is a level; those above 1024 share that one. Errors: as dgn::read_design().
tlayered_import import_dgn(const tpath& path, const timport_options& options);

}  // namespace kv
