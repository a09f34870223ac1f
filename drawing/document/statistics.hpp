#pragma once
// How many objects and elements of which kind a drawing has.
#include "drawing/document/document.hpp"

namespace kv {

struct tobject_group {
  int objects = 0, elements = 0;
};
struct tdocument_statistics {
  tobject_group construction, paths, machinings, ordered_points, ordered_circles, texts, dimensions, cycles, others;
};
tdocument_statistics document_statistics(const tdocument& document);

struct tobject_statistics {
  tobject_type type = obj_none;
  int level = 0, elements = 0;
  int points = 0, segments = 0, arcs = 0, circles = 0, others = 0;
};
tobject_statistics object_statistics(const tdrawing_object& object);

}  // namespace kv
