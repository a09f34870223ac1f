#pragma once
// The selection, as the commands that work on it ask for it: visible objects that are derived from no other, in the
// order of the drawing, never the construction.
#include "drawing/document/sets.hpp"
#include "shell/window/main_window.hpp"

#include <vector>

namespace kv {

class tdrawing_object;

struct tselected_pair {
  tdrawing_object *first = nullptr, *second = nullptr;
};
tselected_pair find_selected_objects(tmain_window&, tobject_types);

// None, after error 346, when there are 9999 or more.
std::vector<tdrawing_object*> collect_selected_objects(tmain_window&, tobject_types);

}  // namespace kv
