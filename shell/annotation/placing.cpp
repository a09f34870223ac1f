#include "shell/annotation/placing.hpp"

#include "drawing/display/graphics_device.hpp"
#include "platform/base/faults.hpp"
#include "shell/construction/overlay.hpp"

namespace kv {
namespace {

struct tdrafts {
  tdocument document;
};

}  // namespace

tdocument& draft_document(tmain_window& main) {
  tdocument& document = main.state<tdrafts>().document;
  document.units = main.drawing().units;
  return document;
}

void preview_draft(tmain_window& main, const tworking_object& draft) {
  show_preview(main, draft.object ? draft.object->elements() : std::span<const telement>());
}

void place_draft(tmain_window& main, const tworking_object& draft) {
  tgraphics_device& drawing = main.drawing();
  show_preview(main, {});
  if (draft.object && draft.object->element_count() > 0) {
    tdrawing_object* placed = drawing.create_object("cota", draft.object->type);
    if (!placed) return main.show_error(fault::no_memory);
    placed->append_elements(draft.object->elements());
    drawing.draw_object_elements(*placed);
  }
  main.show_error(draft.error);
}

}  // namespace kv
