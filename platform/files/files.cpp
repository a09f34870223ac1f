#include "platform/files/files.hpp"

#include "platform/base/faults.hpp"
#include "platform/files/file_results.hpp"
#include "platform/files/inside/file_locks.hpp"
#include "platform/files/inside/renaming.hpp"
#include "platform/files/inside/temporary_names.hpp"
#include "platform/files/links.hpp"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

namespace kv {
namespace {

constexpr std::size_t block_size = 64 * 1024;
constexpr int whole_file_patience = 5000;

// Keeps the other programs of the system from a file that is to lose its name. The handle is -1 when there is nothing
// to hold.
int hold(const tpath& path, tright right, int& handle) {
  handle = -1;
  if (is_endless(path)) return 0;
  const bool linked = is_link(path);  // what it leads to stays as it is, and need not be there
  const int failed = open_locked(path, linked ? O_RDONLY : O_RDWR, LOCK_EX, 0, handle, right);
  return linked && failed == fault::file_missing ? 0 : failed;
}

// Who may read a program may start it.
void make_runnable(const tpath& program) {
  struct stat status;
  if (stat(program.native().c_str(), &status) == 0)
    chmod(program.native().c_str(), (status.st_mode & 07777) | ((status.st_mode & 0444) >> 2));
}

int read_rest(tfile& file, std::string& bytes) {
  bytes.resize(std::size_t(file.size()));
  std::size_t done = 0;
  // Some files tell no size, or grow.
  while (!file.at_end()) {
    if (done == bytes.size()) bytes.resize(done + block_size);
    done += file.read_some({reinterpret_cast<unsigned char*>(bytes.data()) + done, bytes.size() - done});
  }
  bytes.resize(done);
  return file.result();
}

// `make` gives the new bytes while no other program can change the old file, or says that it stays.
template <class T, class Manner>
int replace_by(const tpath& path, Manner manner, T make) {
  constexpr int most_attempts = 20;
  for (int attempt = 1;; ++attempt) {
    tfile_replacement next(path, manner, whole_file_patience);
    std::string bytes;
    if (next.result() != 0 || !make(next.old_file(), bytes)) return next.result();
    next.file().write(bytes);
    // Another program may have made the first version meanwhile. But a server also keeps the name of an erased file
    // from everybody until the last one has closed it.
    if (next.commit() != fault::file_exists || attempt == most_attempts) return next.file().close();
  }
}

template <class Manner>
int change_by(const tpath& path, Manner manner, const std::function<void(std::string& bytes)>& change) {
  int failed = 0;
  int result = replace_by(path, manner, [&](tfile& old_file, std::string& bytes) {
    if (old_file.is_open()) failed = read_rest(old_file, bytes);
    if (failed != 0) return false;
    std::string old = bytes;
    change(bytes);
    return bytes != old;
  });
  return failed != 0 ? failed : result;
}

}  // namespace

int read_whole_file(const tpath& path, std::string& bytes) {
  bytes.clear();
  tfile file;
  int failed = file.open(path, topen::read, whole_file_patience);
  return failed != 0 ? failed : read_rest(file, bytes);
}

int replace_whole_file(const tpath& path, std::string_view bytes, tlinks links) {
  return replace_by(path, links, [&](tfile&, std::string& next) { return next = bytes, true; });
}

int change_whole_file(const tpath& path, tlinks links, const std::function<void(std::string& bytes)>& change) {
  return change_by(path, links, change);
}

int change_whole_file(const tpath& path, tright right, const std::function<void(std::string& bytes)>& change) {
  return change_by(path, right, change);
}

int erase_file(const tpath& path, tright right) {
  int handle;
  const int failed = hold(path, right, handle);
  return failed != 0 ? failed : erase_held(path, handle);
}

int rename_file(const tpath& from, const tpath& to, tright right) {
  int handle;
  if (const int failed = hold(from, right, handle)) return failed;
  const int result = rename_to_free_name(from, to);
  if (handle >= 0) release_handle(handle);
  return result;
}

int copy_rest(tfile& from, tfile& to) {
  std::vector<unsigned char> bytes(block_size);
  while (std::size_t count = from.read_some(bytes))
    if (to.write(std::span(bytes).first(count)) != 0) return to.result();
  return from.result();
}

int copy_file(const tpath& from, const tpath& to) {
  tfile source;
  if (int failed = source.open(from, topen::read, whole_file_patience)) return failed;
  tfile_replacement copy(to);
  if (int failed = copy_rest(source, copy.file())) return failed;
  if (copy.commit() != 0) return copy.result();
  if (access(from.native().c_str(), X_OK) == 0) make_runnable(to);
  return copy.file().close();
}

int make_folder(const tpath& folder) {
  tpath above = folder.folder();
  if (!above.empty() && !folder_exists(above))
    if (int failed = make_folder(above)) return failed;
  int result = mkdir(folder.native().c_str(), 0777) == 0 ? 0 : name_result(errno);
  return folder_exists(folder) ? 0 : result;
}

}  // namespace kv
