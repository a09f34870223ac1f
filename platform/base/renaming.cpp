#include "platform/base/renaming.hpp"

#include "platform/base/faults.hpp"
#include "platform/base/file_results.hpp"

#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <sys/stat.h>

namespace kv {

int rename_over(const tpath& from, const tpath& to) {
  return std::rename(from.native().c_str(), to.native().c_str()) == 0 ? 0 : name_result(errno);
}

int rename_to_free_name(const tpath& from, const tpath& to) {
  if (renameat2(AT_FDCWD, from.native().c_str(), AT_FDCWD, to.native().c_str(), RENAME_NOREPLACE) == 0) return 0;
  if (errno != EINVAL && errno != ENOSYS) return name_result(errno);
  // This disk can't check and rename at once.
  struct stat taken;
  return lstat(to.native().c_str(), &taken) == 0 ? fault::file_exists : rename_over(from, to);
}

}  // namespace kv
