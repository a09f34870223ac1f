#pragma once
// Handles of open files, held against the other programs of the system. Only for platform/files/ itself.
#include "platform/files/file.hpp"

namespace kv {

// A pipe or a device, also behind a link: it may keep its reader waiting, or never end.
bool is_endless(const tpath& path);
bool leads_to(const tpath& path, int handle);  // whether the open file has that name still
// Opens the file and locks it, unless `kind` is 0 (LOCK_SH or LOCK_EX); 5 when another program holds it for longer than
// so many milliseconds, or it is endless. Some mounts open no file for writing that exists already, and some files may
// only be replaced (tright::folder): there the handle is for reading, and holds the file for whoever replaces, renames
// or erases it.
int open_locked(const tpath& path, int flags, int kind, int patience, int& handle, tright right = tright::file);
int lock_handle(int handle, int kind, int patience);
int release_handle(int handle);  // unlocks and closes
bool may_write(int handle);

}  // namespace kv
