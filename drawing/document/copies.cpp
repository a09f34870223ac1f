#include "drawing/document/copies.hpp"

#include "drawing/document/document.hpp"
#include "drawing/document/within_memory.hpp"

namespace kv {

bool copy_elements(const tdrawing_object& source, int first, int last, tdrawing_object& destination, int at) {
  for (int i = first; i <= last; ++i, ++at) {
    const telement element = source.get_element(i);
    if (element.kind() == trnulo) continue;
    if (at <= destination.element_count()) destination.put_element(at, element);
    else if (!destination.append_element(element)) return false;
  }
  return true;
}

void copy_object_data(tdrawing_object& destination, const tdrawing_object& source) {
  destination.set_link_ids(source.source_link_id(), source.derived_link_id());
  destination.height = source.height;
  destination.parameters = source.parameters;
  destination.operation_number = source.operation_number;
  destination.level = source.level;
  destination.type = source.type;
}

std::unique_ptr<tdrawing_object> copy_object(const tdrawing_object& source) {
  std::unique_ptr<tdrawing_object> copy;
  auto make = [&] {
    copy = std::make_unique<tdrawing_object>(source.name(), source.type, source.id());
    copy->set_elements({source.elements().begin(), source.elements().end()});
  };
  if (!within_memory(make)) return nullptr;
  copy_object_data(*copy, source);
  return copy;
}

bool explode_to_construction(tdocument& document, tdrawing_object& object, bool with_undo) {
  if (with_undo) {
    document.push_undo(ou_modif);
    if (!document.keep_object(object)) return document.drop_undo(), false;
  }
  tdrawing_object& construction = document.construction();
  const int before = construction.element_count();
  for (telement element : object.elements()) {
    set_element_flags(element, 0);
    element.set_colour(constr_c);
    if (with_undo) set_element_stamp(element, document.operation_number());
    if (construction.append_element(element)) continue;
    construction.set_element_count(before);
    if (with_undo) document.drop_undo();
    return false;
  }
  document.delete_object(object);
  return true;
}

}  // namespace kv
