#pragma once
// Imports the points, curves and inserted blocks of a DWG drawing, and the edges of its faces, regions and solids.
#include "drawing/view/view.hpp"
#include "exchange/import/import_options.hpp"
#include "exchange/import/layers.hpp"

namespace kv {

// Planar splines are read whatever is said of curves.
struct tdwg_options : timport_options {
  bool automatic_plane = false;  // that of the drawing's own user coordinate system
  bool model_space = true, paper_space = true;
};

// The view only shows the progress; apply_layer_choice() brings the elements into it. Errors: the file's; 480 for a
// version before 13 or after 2018, and for a password; 100 for a damaged file; 349 for more than 10,000 blocks; 8.
tlayered_import import_dwg(tgraphic_view& view, const tpath& path, const tdwg_options& options);

}  // namespace kv
