#pragma once
// Symbolic links. Both answer a message number.
#include "platform/base/path.hpp"

namespace kv {

// In the place of whatever has that name.
int make_link(const tpath& name, const tpath& leads_to);
// A file or a link, but never what that leads to. A missing one counts as erased.
int erase_name(const tpath& name);

}  // namespace kv
