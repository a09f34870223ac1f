#pragma once
#include "common/records/milling.hpp"

namespace kv {

// A move as it is seen from above, as a line or an arc; its heights stay in the record.
inline telement in_plane(telement record) {
  const telement_kind kind = record.kind();
  if (is_milling_move(record))
    record.set_kind(kind == el_arc || kind == el_level_arc || kind == el_helix ? el_arc : el_segment);
  return record;
}

}  // namespace kv
