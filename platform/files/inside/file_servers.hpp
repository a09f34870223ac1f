#pragma once
// What disks of other computers do otherwise. Only for platform/files/ itself.
#include "platform/files/path.hpp"

namespace kv {

// Whether a file that somebody has open may refuse to be replaced in this folder. Linux erases that file before it
// gives up.
bool keeps_open_files(const tpath& folder);

// A share that the desktop's file manager has mounted. For half a minute KDE's tells of a file what it was; only the
// bytes are always those of now.
bool is_desktop_mount(const tpath& folder);

enum class tserver {
  none,     // or one that needs no care
  windows,  // nobody can read there what another has locked; Samba is alike
  nfs,      // tells from memory, for up to a minute, what the names in a folder lead to
};
tserver server_of(int handle);
tserver server_of(const tpath& folder);

// Behind this call NFS asks its server. False elsewhere.
bool forget_names(const tpath& folder);

}  // namespace kv
