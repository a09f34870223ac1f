#include "shell/window/selected_objects.hpp"

#include "drawing/display/graphics_device.hpp"
#include "drawing/view/marking.hpp"
#include "shell/faults.hpp"

namespace kv {

namespace {
std::vector<tdrawing_object*> first_selected(const tgraphic_view& view, tobject_types types, std::size_t most) {
  std::vector<tdrawing_object*> found;
  for (int i = 2; i <= view.object_count() && found.size() < most; ++i)
    if (tdrawing_object* object = selected_object_of_types(view, i, types)) found.push_back(object);
  return found;
}
}  // namespace

tselected_pair find_selected_objects(tmain_window& main, tobject_types types) {
  std::vector<tdrawing_object*> found = first_selected(main.drawing(), types, 2);
  found.resize(2);
  return {found[0], found[1]};
}

std::vector<tdrawing_object*> collect_selected_objects(tmain_window& main, tobject_types types) {
  constexpr std::size_t too_many = 9999;
  std::vector<tdrawing_object*> found = first_selected(main.drawing(), types, too_many);
  if (found.size() < too_many) return found;
  main.show_error(fault::too_many_objects);
  return {};
}

}  // namespace kv
