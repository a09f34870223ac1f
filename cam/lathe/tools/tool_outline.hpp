#pragma once
// A turning tool drawn with lines and arcs, for its picture and for the simulation.
#include "cam/lathe/tools/lathe_tool.hpp"
#include "drawing/document/object.hpp"

#include <memory>

namespace kv {

// "Ferramenta", in no document, with the point that is programmed as its origin and, if asked for, a cross there. The
// straight edges of an insert stand before its arcs, a round one is a circle; all other tools are open at the back.
// Null for a special insert, an unknown code, and measures that give no tool. For the tool of a sequence file:
//   build_lathe_tool_outline(lathe_tool_shape(record))
std::unique_ptr<tdrawing_object> build_lathe_tool_outline(const tlathe_tool_data& tool, bool with_cross = false);

}  // namespace kv
