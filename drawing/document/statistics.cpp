#include "drawing/document/statistics.hpp"

namespace kv {

namespace {
// None for the images of machinings, which nobody made.
tobject_group* group_of(const tdrawing_object& object, tdocument_statistics& all) {
  switch (object.type) {
    case tt_cons:
      return &all.construction;
    case tt_traj:
      return &all.paths;
    case tt_usi1:
    case tt_usin:
      return object.source_link() ? nullptr : &all.machinings;
    case tt_ordp:
      return &all.ordered_points;
    case tt_ordc:
      return &all.ordered_circles;
    case tt_text:
      return &all.texts;
    case tt_cota:
      return &all.dimensions;
    case tt_cfx1:
    case tt_cfxu:
      return &all.cycles;
    default:
      return &all.others;
  }
}

int& count_of(tipo_elem_traj kind, tobject_statistics& all) {
  switch (kind) {
    case trpon:
      return all.points;
    case sgret:
      return all.segments;
    case accir:
      return all.arcs;
    case trcir:
      return all.circles;
    default:
      return all.others;
  }
}
}  // namespace

tdocument_statistics document_statistics(const tdocument& document) {
  tdocument_statistics all;
  for (const tdrawing_object& object : document.objects()) {
    tobject_group* group = group_of(object, all);
    if (!group) continue;
    ++group->objects;
    group->elements += object.element_count();
  }
  return all;
}

tobject_statistics object_statistics(const tdrawing_object& object) {
  tobject_statistics all{.type = object.type, .level = object.level, .elements = object.element_count()};
  for (const telement& element : object.elements()) ++count_of(element.kind(), all);
  return all;
}

}  // namespace kv
