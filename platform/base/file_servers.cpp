#include "platform/base/file_servers.hpp"

#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/statfs.h>
#include <sys/sysmacros.h>

namespace kv {
namespace {

// Windows' own, and Samba.
bool is_windows_share(const struct statfs& volume) {
  const auto type = static_cast<unsigned>(volume.f_type);
  return type == SMB_SUPER_MAGIC || type == CIFS_SUPER_MAGIC || type == SMB2_SUPER_MAGIC;
}

}  // namespace

bool keeps_open_files(const tpath& folder) {
  const char* name = folder.empty() ? "." : folder.native().c_str();
  struct statfs volume;
  struct stat status;
  if (statfs(name, &volume) != 0 || stat(name, &status) != 0) return false;
  // The desktop's own mounts have no disk of this machine behind them.
  return is_windows_share(volume) || (volume.f_type == FUSE_SUPER_MAGIC && major(status.st_dev) == 0);
}

bool has_binding_locks(int handle) {
  struct statfs volume;
  return fstatfs(handle, &volume) == 0 && is_windows_share(volume);
}

}  // namespace kv
