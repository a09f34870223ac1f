#pragma once
// New names for files that the caller holds. All answer a message number. Only for platform/files/ itself.
#include "platform/files/path.hpp"

namespace kv {

int rename_over(const tpath& from, const tpath& to);          // what has that name is gone
int rename_to_free_name(const tpath& from, const tpath& to);  // 80 when the name is taken
int swap_names(const tpath& a, const tpath& b);               // in one step; few disks can
// To a name that tells a person what it was, such as "part.kv~" or "part-2.kv~" for "part.kvr"; no machine takes such a
// file for a program. `path` becomes that name.
int rename_to_spare_name(tpath& path, const tpath& was);

}  // namespace kv
