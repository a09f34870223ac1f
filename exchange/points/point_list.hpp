#pragma once
// ".pts" files: a point a line, in the operator's units, each value an expression.
//
//   C,x,y[,direction]
//   P,angle,radius[,centre x,centre y][,direction]
//   F                                                 ends a figure
#include "drawing/document/document.hpp"
#include "exchange/import/import_options.hpp"

namespace kv {

// Each figure of two points or more becomes an object "Pontos"; those before an error stay. Errors: the file's; 425 for
// a wrong line or no point at all; 426 for the same point twice; 8.
tline_result import_points(tdocument& document, const tpath& path);

}  // namespace kv
