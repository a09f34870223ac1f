#pragma once
// New names for files that the caller holds. Both answer a message number.
#include "platform/base/path.hpp"

namespace kv {

int rename_over(const tpath& from, const tpath& to);          // what has that name is gone
int rename_to_free_name(const tpath& from, const tpath& to);  // 80 when the name is taken

}  // namespace kv
