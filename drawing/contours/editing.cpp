#include "drawing/contours/editing.hpp"

#include "common/geometry/elements.hpp"

namespace kv {

namespace {
enum : int { no_memory = 8 };
}

int reverse_contour(tdocument& document, tdrawing_object& contour, bool with_undo) {
  if (with_undo && !document.push_change(contour)) return no_memory;
  auto reversed = [&](int i) {
    telement element = contour.get_element(i);
    reverse_geometry(element);
    return element;
  };
  for (int first = 1, last = contour.element_count(); first <= last; ++first, --last) {
    const telement new_first = reversed(last), new_last = reversed(first);
    contour.put_element(first, new_first);
    contour.put_element(last, new_last);
  }
  if (with_undo) contour.operation_number = document.operation_number();
  return 0;
}

}  // namespace kv
