#include "drawing/view/erasing.hpp"

namespace kv {

void mend_erased_picture(tgraphic_view& view) {
  constexpr int quickly_drawn = 20000;
  int elements = 0;
  for (const tdrawing_object& object : view.objects()) elements += object.element_count();
  if (elements <= quickly_drawn) view.invalidate_view();
}

}  // namespace kv
