#include "platform/base/file_replacement.hpp"

#include "platform/base/faults.hpp"
#include "platform/base/file_locks.hpp"
#include "platform/base/file_results.hpp"
#include "platform/base/renaming.hpp"

#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>

namespace kv {
namespace {

// The file that a name stands for behind its symbolic links; it need not exist.
tpath linked_file(tpath path) {
  for (int links = 0; links < 40; ++links) {
    std::error_code no_link;
    auto next = std::filesystem::read_symlink(path.native(), no_link);
    if (no_link) break;
    path = tpath(next.is_absolute() ? next.native() : (path.folder() / next.native()).native());
  }
  return path;
}

// A new name in a folder is safe only when the folder has been written too.
int flush_folder(const tpath& folder) {
  int handle = ::open(folder.empty() ? "." : folder.native().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (handle < 0) return 0;
  int result = fsync(handle) == 0 || errno == EINVAL ? 0 : file_result(errno);
  ::close(handle);
  return result;
}

// A new version is called like this, with the number of its process behind it, until it is whole.
constexpr std::string_view unfinished = ".kelvorane-";

// Those of programs that were killed. One that another computer is writing is known by its lock.
void clear_unfinished(const tpath& folder) {
  std::error_code failed;
  std::filesystem::directory_iterator file(folder.empty() ? "." : folder.native(), failed), end;
  for (; !failed && file != end; file.increment(failed)) {
    const std::string name = file->path().filename();
    if (!name.starts_with(unfinished)) continue;
    const pid_t writer = std::atoi(name.c_str() + unfinished.size());
    if (writer <= 0 || kill(writer, 0) == 0 || errno != ESRCH) continue;
    const int handle = ::open(file->path().c_str(), O_RDWR | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK);
    if (handle < 0) continue;
    if (flock(handle, LOCK_EX | LOCK_NB) == 0) unlink(file->path().c_str());
    ::close(handle);
  }
}

}  // namespace

struct tfile_replacement::tstate {
  tpath real;       // the target behind its links
  tpath beside;     // the new version, empty once it stands in place
  tfile old, next;  // the old file is held until it is replaced
  bool replaces = false;

  explicit tstate(const tpath& target) : real(linked_file(target)), next(target) {}

  // The new version gets a name of its own and, as far as we may, the owner and permissions of the old one.
  int make_next() {
    clear_unfinished(real.folder());
    int handle;
    int number = 0;
    do {
      beside = real.folder() / (std::string(unfinished) + std::to_string(getpid()) + "-" + std::to_string(number++));
      handle = ::open(beside.native().c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, replaces ? 0600 : 0666);
    } while (handle < 0 && (errno == EEXIST || errno == EINTR));
    if (handle < 0) {
      beside = {};
      return name_result(errno);
    }
    lock_handle(handle, LOCK_EX, 0);
    next.adopt(handle);
    struct stat status;
    if (!replaces || fstat(old.handle(), &status) != 0) return 0;
    mode_t mode = status.st_mode & 07777;
    // A group that isn't the old one may do no more than everybody.
    if (fchown(handle, status.st_uid, status.st_gid) != 0 && fchown(handle, uid_t(-1), status.st_gid) != 0)
      mode = (mode & 0707) | ((mode & 07) << 3);
    fchmod(handle, mode);
    return 0;
  }
};

tfile_replacement::tfile_replacement(const tpath& target, int patience) : state_(std::make_unique<tstate>(target)) {
  int held = state_->old.open(state_->real, topen::read_write, patience);
  state_->replaces = held == 0;
  int failed = held == 0 || held == fault::file_missing ? state_->make_next() : held;
  if (failed != 0) state_->next.fail(failed);
}

tfile_replacement::~tfile_replacement() {
  if (!state_->beside.empty()) unlink(state_->beside.native().c_str());
}

int tfile_replacement::result() const { return state_->next.result(); }
tfile& tfile_replacement::file() { return state_->next; }
tfile& tfile_replacement::old_file() { return state_->old; }

int tfile_replacement::commit() {
  tfile& next = state_->next;
  if (next.flush() != 0 || state_->beside.empty()) return next.result();
  const tpath &from = state_->beside, &to = state_->real;
  int renamed = state_->replaces ? rename_over(from, to) : rename_to_free_name(from, to);
  if (renamed != 0) return next.fail(renamed);
  state_->beside = {};
  state_->old.close();
  int flushed = flush_folder(state_->real.folder());
  return flushed != 0 ? next.fail(flushed) : 0;
}

}  // namespace kv
