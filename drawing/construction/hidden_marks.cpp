#include "drawing/construction/hidden_marks.hpp"

#include "drawing/construction/items.hpp"
#include "drawing/construction/unmodified.hpp"

#include <ranges>
#include <utility>

namespace kv {

void thidden_marks::hide(tdocument& document) {
  for (tdrawing_object& object : document.objects()) {
    const tunmodified unmodified(object);
    for (int i = object.element_count(); i >= 1; --i) {
      telement element = object.get_element(i);
      if (!is_figure(element) || !test_element_flag(element, flag_highlight)) continue;
      marked_.push_back({object.id(), i, element});
      clear_element_flag(element, flag_highlight);
      if (is_transient(marked_.back().element)) object.delete_element(i);
      else object.put_element(i, element);
    }
  }
}

void thidden_marks::put_back(tdocument& document) {
  const std::vector<tmarked> marked = std::exchange(marked_, {});
  for (const auto& [id, index, element] : marked | std::views::reverse) {
    tdrawing_object* object = document.find_object_by_id(id);
    if (!object) continue;
    const tunmodified unmodified(*object);
    if (is_transient(element)) object->insert_element(index, element);
    else object->put_element(index, element);
  }
}

}  // namespace kv
