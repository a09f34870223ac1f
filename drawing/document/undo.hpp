#pragma once
// What the undo of one operation needs.
#include "drawing/document/object.hpp"

#include <cstdint>
#include <memory>
#include <vector>

namespace kv {

enum toper_undo : std::uint8_t {
  ou_nulo,
  ou_delete,  // deletion: copies are put back
  ou_constr,  // creation: what carries the operation's number is removed
  ou_modif,   // change: both
  ou_ordena   // ordering: the objects made become construction elements again
};

struct tundo_entry {
  toper_undo operation = ou_nulo;
  std::int32_t number = 0;
  // Of ou_delete and ou_modif. The first holds construction elements; the others are whole objects, or elements of the
  // tie object (tt_amar) with the same id.
  std::vector<std::unique_ptr<tdrawing_object>> copies;
};

}  // namespace kv
