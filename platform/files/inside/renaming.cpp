#include "platform/files/inside/renaming.hpp"

#include "platform/base/faults.hpp"
#include "platform/files/file_results.hpp"
#include "platform/files/inside/file_servers.hpp"

#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <string>
#include <sys/stat.h>
#include <unistd.h>

namespace kv {
namespace {

int rename_with(unsigned flags, const tpath& from, const tpath& to) {
  return renameat2(AT_FDCWD, from.native().c_str(), AT_FDCWD, to.native().c_str(), flags);
}

// Backups end like this, too, so that the list of files to open shows an old drawing.
tpath spare_name(const tpath& file, int number) {
  std::string ending = file.extension();
  if (ending.size() > 1 && static_cast<unsigned char>(ending.back()) < 0x80) ending.pop_back();
  return file.folder() / (file.stem() + (number > 1 ? "-" + std::to_string(number) : "") + ending + '~');
}

}  // namespace

int rename_over(const tpath& from, const tpath& to) {
  return std::rename(from.native().c_str(), to.native().c_str()) == 0 ? 0 : name_result(errno);
}

int rename_to_free_name(const tpath& from, const tpath& to) {
  if (rename_with(RENAME_NOREPLACE, from, to) == 0) return 0;
  if (errno != EINVAL && errno != ENOSYS) return name_result(errno);
  // This disk can't check and rename at once. But NFS gives nothing a second name that is taken, also by another
  // computer. On NTFS sticks and sshfs such a name leads to what counts as another file, and nobody holds that.
  if (server_of(to.folder()) == tserver::nfs && link(from.native().c_str(), to.native().c_str()) == 0) {
    const int failed = unlink(from.native().c_str()) == 0 ? 0 : name_result(errno);
    // A server that has lost its answer is asked again, and finds the old name gone. After any error but a refusal that
    // may be so, and the new name the only one.
    if (failed == fault::access_denied) unlink(to.native().c_str());
    return failed == fault::file_missing ? 0 : failed;
  }
  if (errno == EEXIST) return fault::file_exists;
  struct stat taken;
  return lstat(to.native().c_str(), &taken) == 0 ? fault::file_exists : rename_over(from, to);
}

int swap_names(const tpath& a, const tpath& b) {
  return rename_with(RENAME_EXCHANGE, a, b) == 0 ? 0 : name_result(errno);
}

int rename_to_spare_name(tpath& path, const tpath& was) {
  constexpr int most_names = 99;
  int result = fault::file_exists;
  for (int number = 1; result == fault::file_exists && number <= most_names; ++number) {
    const tpath spare = spare_name(was, number);
    result = rename_to_free_name(path, spare);
    if (result == 0) path = spare;
  }
  return result;
}

}  // namespace kv
