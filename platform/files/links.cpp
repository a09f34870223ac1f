#include "platform/files/links.hpp"

#include "platform/files/file_results.hpp"

#include <cerrno>
#include <sys/stat.h>
#include <unistd.h>

namespace kv {

bool is_link(const tpath& name) {
  struct stat status;
  return lstat(name.native().c_str(), &status) == 0 && S_ISLNK(status.st_mode);
}

int make_link(const tpath& name, const tpath& leads_to) {
  if (const int failed = erase_name(name)) return failed;
  return symlink(leads_to.native().c_str(), name.native().c_str()) == 0 ? 0 : file_result(errno);
}

int erase_name(const tpath& name) {
  struct stat status;
  if (lstat(name.native().c_str(), &status) != 0) return 0;
  return unlink(name.native().c_str()) == 0 ? 0 : file_result(errno);
}

}  // namespace kv
