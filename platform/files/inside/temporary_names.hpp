#pragma once
// Names for files that are about to go or to get their own: a new version until it is whole, an erased one until nobody
// reads it any more. Only for platform/files/ itself.
#include "platform/files/path.hpp"

namespace kv {

tpath temporary_name(const tpath& folder, int number);
// What killed programs of this computer have left under such names.
void clear_temporary_files(const tpath& folder);

// Erases a file and lets go of the handle that holds it, if there is one (-1). Its name is free then, also when
// somebody still reads it. A message number.
int erase_held(const tpath& path, int handle);

}  // namespace kv
