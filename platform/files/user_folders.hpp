#pragma once
// Where the programs keep what belongs to one user, and what belongs to the machine.
#include "platform/files/path.hpp"

#include <vector>

namespace kv {

tpath user_settings_folder();
tpath machine_settings_folder();

// What the programs write beside themselves where they may not write there.
tpath user_data_folder();

// For sockets and locks: open to this user only, on this machine only, for the programs on one display. Empty when
// there is no such folder.
tpath runtime_folder();
// Those of all displays.
std::vector<tpath> runtime_folders();

// Whether this user may write a file, and make it and its folder where they are missing.
bool may_write(const tpath& file);

}  // namespace kv
