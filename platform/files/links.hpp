#pragma once
// Symbolic links. What changes them answers a message number.
#include "platform/files/path.hpp"

namespace kv {

bool is_link(const tpath& name);
// In the place of whatever has that name.
int make_link(const tpath& name, const tpath& leads_to);
// A file or a link, but never what that leads to. A missing one counts as erased.
int erase_name(const tpath& name);

}  // namespace kv
