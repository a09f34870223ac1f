#include "shell/generators/new_elements.hpp"

#include "platform/base/faults.hpp"

namespace kv {

int add_to_construction(tgraphic_view& view, std::span<const telement> elements) {
  view.invalidate_view();
  return view.construction().append_elements(elements) ? 0 : fault::no_memory;
}

}  // namespace kv
