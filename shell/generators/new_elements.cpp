#include "shell/generators/new_elements.hpp"

#include "platform/base/faults.hpp"

namespace kv {

int add_to_construction(tgraphic_view& view, std::span<const telement> elements) {
  view.push_undo(ou_constr);
  std::vector<telement> stamped(elements.begin(), elements.end());
  for (telement& element : stamped) set_element_stamp(element, view.operation_number());
  view.invalidate_view();
  if (view.construction().append_elements(stamped)) return 0;
  view.drop_undo();
  return fault::no_memory;
}

}  // namespace kv
