#pragma once
// What disks of other computers do otherwise.
#include "platform/base/path.hpp"

namespace kv {

// Whether a file that somebody has open may refuse to be replaced in this folder. Linux erases that file before it
// gives up.
bool keeps_open_files(const tpath& folder);

// Whether nobody can read what another has locked in this file.
bool has_binding_locks(int handle);

}  // namespace kv
