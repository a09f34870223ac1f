#include "platform/files/inside/file_servers.hpp"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/statfs.h>
#include <sys/sysmacros.h>

namespace kv {
namespace {

tserver server_of(const struct statfs& volume) {
  const auto type = static_cast<unsigned>(volume.f_type);
  if (type == NFS_SUPER_MAGIC) return tserver::nfs;
  return type == SMB_SUPER_MAGIC || type == CIFS_SUPER_MAGIC || type == SMB2_SUPER_MAGIC ? tserver::windows
                                                                                         : tserver::none;
}

const char* name_of(const tpath& folder) { return folder.empty() ? "." : folder.native().c_str(); }

}  // namespace

bool keeps_open_files(const tpath& folder) { return server_of(folder) == tserver::windows || is_desktop_mount(folder); }

// They have no disk of this machine behind them.
bool is_desktop_mount(const tpath& folder) {
  struct statfs volume;
  struct stat status;
  return statfs(name_of(folder), &volume) == 0 && volume.f_type == FUSE_SUPER_MAGIC &&
         stat(name_of(folder), &status) == 0 && major(status.st_dev) == 0;
}

tserver server_of(int handle) {
  struct statfs volume;
  return fstatfs(handle, &volume) == 0 ? server_of(volume) : tserver::none;
}

tserver server_of(const tpath& folder) {
  struct statfs volume;
  return statfs(name_of(folder), &volume) == 0 ? server_of(volume) : tserver::none;
}

bool forget_names(const tpath& folder) {
  struct statx newest;
  return server_of(folder) == tserver::nfs &&
         statx(AT_FDCWD, name_of(folder), AT_STATX_FORCE_SYNC, STATX_MTIME, &newest) == 0;
}

}  // namespace kv
