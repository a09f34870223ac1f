#pragma once
#include "cam/paths/work_contours.hpp"
#include "drawing/kernel/tests/contours.hpp"
#include "drawing/view/view.hpp"

namespace kv {

inline tdrawing_object& selected_path(tgraphic_view& view, tmoves elements) {
  for (telement& element : elements) select_element(element);
  return work_contour(view, std::move(elements));
}

}  // namespace kv
