#include "platform/base/files.hpp"

#include "platform/base/faults.hpp"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <system_error>
#include <thread>
#include <tuple>
#include <unistd.h>
#include <utility>

namespace kv {
namespace {

constexpr int ended_early = 100;
constexpr std::size_t window_size = 64 * 1024;
constexpr int whole_file_patience = 5000;

// The same for calls that take a name: an invalid argument is then the name.
int name_result(int errno_value) { return file_result(errno_value == EINVAL ? EILSEQ : errno_value); }

bool same_file(const struct stat& a, const struct stat& b) { return a.st_dev == b.st_dev && a.st_ino == b.st_ino; }

bool leads_to(const tpath& path, int handle) {
  struct stat named, open;
  return stat(path.native().c_str(), &named) == 0 && fstat(handle, &open) == 0 && same_file(named, open);
}

// Programs started meanwhile may have got a copy of the handle, so the lock is given back by itself.
int release(int handle) {
  flock(handle, LOCK_UN);
  return ::close(handle) == 0 || errno == EINTR ? 0 : file_result(errno);
}

// Where a disk knows no locks, such as some network folders, there is nothing to wait for.
int lock(int handle, int kind, int patience) {
  auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(patience);
  while (flock(handle, kind | LOCK_NB) != 0) {
    if (errno == ENOLCK || errno == EOPNOTSUPP || errno == ENOSYS) return 0;
    if (errno != EINTR && errno != EWOULDBLOCK) return file_result(errno);
    if (errno == EWOULDBLOCK && std::chrono::steady_clock::now() >= end) return file_result(EWOULDBLOCK);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return 0;
}

// Opens and locks the file that has the name when the lock is held: whoever held it before may have replaced it.
int open_locked(const tpath& path, int flags, int kind, int patience, int& handle) {
  for (;;) {
    handle = ::open(path.native().c_str(), flags | O_CLOEXEC | O_NOCTTY, 0666);
    if (handle < 0 && errno == EINTR) continue;
    if (handle < 0) return name_result(errno);
    int result = kind != 0 ? lock(handle, kind, patience) : 0;
    if (result == 0 && (kind == 0 || leads_to(path, handle))) return 0;
    release(handle);
    handle = -1;
    if (result != 0) return result;
  }
}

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

// Runs `act` on a name while no other program of the system can hold its file.
template <class T>
int while_held(const tpath& path, T act) {
  int handle;
  if (int failed = open_locked(path, O_RDWR, LOCK_EX, 0, handle)) return failed;
  int result = act();
  release(handle);
  return result;
}

// Who may read a program may start it.
void make_runnable(const tpath& program) {
  struct stat status;
  if (stat(program.native().c_str(), &status) == 0)
    chmod(program.native().c_str(), (status.st_mode & 07777) | ((status.st_mode & 0444) >> 2));
}

}  // namespace

int file_result(int errno_value) {
  switch (errno_value) {
    case 0:
      return 0;
    case ENOENT:
      return fault::file_missing;
    case ENOTDIR:
    case ELOOP:
      return fault::bad_path;
    case EMFILE:
    case ENFILE:
      return fault::too_many_open_files;
    case EACCES:
    case EPERM:
    case EROFS:
    case EISDIR:
    case EWOULDBLOCK:
      return fault::access_denied;
    case ENOMEM:
    case ENOBUFS:
      return fault::no_memory;
    case ENODEV:
    case ENXIO:
    case ENOMEDIUM:
    case ESTALE:
    case ETIMEDOUT:
    case ENOTCONN:
    case ECONNRESET:
    case EHOSTDOWN:
    case EHOSTUNREACH:
    case ENETDOWN:
    case ENETUNREACH:
      return fault::drive_not_ready;
    case EBUSY:
    case ETXTBSY:
      return fault::file_in_use;
    case EEXIST:
    case ENOTEMPTY:
      return fault::file_exists;
    case ENOSPC:
    case EDQUOT:
    case EFBIG:
      return fault::disk_full;
    case EBADF:
      return fault::file_not_open;
    case ENAMETOOLONG:
    case EILSEQ:
      return fault::bad_file_name;
    default:
      return fault::read_or_write_failed;
  }
}

// A window of the file in memory: bytes [0, filled) stand at `start` in the file, [dirty_from, dirty_to) are not yet
// written there, and `at` is the position.
struct tfile::tstate {
  tpath path;
  int handle = -1;
  int result = 0;
  bool writable = false;
  std::unique_ptr<unsigned char[]> window;
  std::int64_t start = 0;
  std::size_t at = 0, filled = 0, dirty_from = 0, dirty_to = 0;

  ~tstate() { close(); }

  int fail(int number) {
    if (result == 0) result = number;
    return result;
  }
  bool is_dirty() const { return dirty_from < dirty_to; }
  bool can_read() { return result == 0 && (handle >= 0 || fail(file_result(EBADF)) == 0); }
  bool can_write() { return result == 0 && ((handle >= 0 && writable) || fail(file_result(EBADF)) == 0); }

  void adopt(int open_handle, bool may_write) {
    handle = open_handle;
    writable = may_write;
    window = std::make_unique_for_overwrite<unsigned char[]>(window_size);
  }

  int write_out() {
    while (result == 0 && is_dirty()) {
      ssize_t done = pwrite(handle, window.get() + dirty_from, dirty_to - dirty_from, start + std::int64_t(dirty_from));
      if (done > 0) dirty_from += std::size_t(done);
      else if (done == 0 || errno != EINTR) fail(file_result(done == 0 ? ENOSPC : errno));
    }
    dirty_from = dirty_to = 0;
    return result;
  }

  void move_window(std::int64_t position) {
    write_out();
    start = position;
    at = filled = 0;
  }

  // Whether bytes follow the position; they stand in the window then.
  bool fill() {
    if (at < filled) return result == 0;
    if (!can_read()) return false;
    move_window(start + std::int64_t(at));
    while (result == 0) {
      ssize_t done = pread(handle, window.get(), window_size, start);
      if (done >= 0) return (filled = std::size_t(done)) > 0;
      if (errno != EINTR) fail(file_result(errno));
    }
    return false;
  }

  int close() {
    if (handle < 0) return result;
    write_out();
    int closed = release(std::exchange(handle, -1));
    window.reset();
    start += std::int64_t(at);
    at = filled = 0;
    return closed != 0 ? fail(closed) : result;
  }
};

tfile::tfile() : state_(std::make_unique<tstate>()) {}
tfile::~tfile() = default;
tfile::tfile(tfile&& other) noexcept : tfile() { std::swap(state_, other.state_); }
tfile& tfile::operator=(tfile&& other) noexcept {
  tfile taken(std::move(other));
  std::swap(state_, taken.state_);
  return *this;
}

int tfile::open(const tpath& name, topen mode, int patience) {
  auto next = std::make_unique<tstate>();
  next->path = name;  // which may be the old state's own
  state_ = std::move(next);
  const tpath& path = state_->path;
  bool writes = mode == topen::read_write || mode == topen::create;
  int flags = (writes ? O_RDWR : O_RDONLY) | (mode == topen::create ? O_CREAT : 0);
  int kind = writes ? LOCK_EX : mode == topen::read ? LOCK_SH : 0;
  int handle = -1;
  int failed = folder_exists(path) ? file_result(EISDIR) : open_locked(path, flags, kind, patience, handle);
  if (failed != 0) return state_->fail(failed);
  state_->adopt(handle, writes);
  // Emptied only now: until the lock was held, the old bytes were another program's.
  return mode == topen::create && truncate() != 0 ? close() : 0;
}

bool tfile::is_open() const { return state_->handle >= 0; }
const tpath& tfile::path() const { return state_->path; }
int tfile::result() const { return state_->result; }
int tfile::close() { return state_->close(); }
bool tfile::at_end() { return !state_->fill(); }
std::int64_t tfile::position() const { return state_->start + std::int64_t(state_->at); }

std::size_t tfile::read_some(std::span<unsigned char> bytes) {
  std::size_t done = 0;
  while (done < bytes.size() && state_->fill()) {
    std::size_t count = std::min(bytes.size() - done, state_->filled - state_->at);
    std::memcpy(bytes.data() + done, state_->window.get() + state_->at, count);
    state_->at += count;
    done += count;
  }
  return done;
}

int tfile::read(std::span<unsigned char> bytes) {
  return read_some(bytes) == bytes.size() ? state_->result : state_->fail(ended_early);
}

bool tfile::read_line(std::string& line) {
  line.clear();
  if (!state_->fill()) return false;
  do {
    const char* from = reinterpret_cast<const char*>(state_->window.get()) + state_->at;
    const char* to = reinterpret_cast<const char*>(state_->window.get()) + state_->filled;
    const char* end = std::find_if(from, to, [](char c) { return c == '\n' || c == '\r'; });
    line.append(from, end);
    state_->at += std::size_t(end - from);
    if (end == to) continue;
    ++state_->at;
    if (*end == '\r' && state_->fill() && state_->window[state_->at] == '\n') ++state_->at;
    return true;
  } while (state_->fill());
  return state_->result == 0;
}

int tfile::write(std::span<const unsigned char> bytes) {
  if (!state_->can_write()) return state_->result;
  while (!bytes.empty() && state_->result == 0) {
    if (state_->at == window_size) state_->move_window(position());
    std::size_t count = std::min(bytes.size(), window_size - state_->at);
    std::memcpy(state_->window.get() + state_->at, bytes.data(), count);
    state_->dirty_from = state_->is_dirty() ? std::min(state_->dirty_from, state_->at) : state_->at;
    state_->at += count;
    state_->dirty_to = std::max(state_->dirty_to, state_->at);
    state_->filled = std::max(state_->filled, state_->at);
    bytes = bytes.subspan(count);
  }
  return state_->result;
}

int tfile::write(std::string_view text) {
  return write(std::span(reinterpret_cast<const unsigned char*>(text.data()), text.size()));
}

int tfile::append(std::string_view text) {
  if (!state_->can_write()) return state_->result;
  std::int64_t end = size();
  if (seek(end) != 0) return state_->result;
  write(text);
  if (state_->write_out() != 0) std::ignore = ftruncate(state_->handle, end);
  return state_->result;
}

std::int64_t tfile::size() {
  if (!state_->can_read()) return 0;
  struct stat status;
  if (fstat(state_->handle, &status) != 0) return state_->fail(file_result(errno)), 0;
  std::int64_t written = state_->is_dirty() ? state_->start + std::int64_t(state_->dirty_to) : 0;
  return std::max<std::int64_t>(status.st_size, written);
}

int tfile::seek(std::int64_t position) {
  if (!state_->can_read()) return state_->result;
  if (position < 0) return state_->fail(file_result(EINVAL));
  std::int64_t inside = position - state_->start;
  if (inside >= 0 && inside <= std::int64_t(state_->filled)) state_->at = std::size_t(inside);
  else state_->move_window(position);
  return state_->result;
}

int tfile::truncate() {
  if (!state_->can_write()) return state_->result;
  state_->move_window(position());
  if (state_->result == 0 && ftruncate(state_->handle, state_->start) != 0) state_->fail(file_result(errno));
  return state_->result;
}

int tfile::flush() {
  if (!state_->can_read() || state_->write_out() != 0) return state_->result;
  return fsync(state_->handle) == 0 ? 0 : state_->fail(file_result(errno));
}

struct tfile_replacement::tstate {
  tpath real;       // the target behind its links
  tpath beside;     // the new version, empty once it stands in place
  tfile old, next;  // the old file is held until it is replaced
  bool replaces = false;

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
    lock(handle, LOCK_EX, 0);
    next.state_->adopt(handle, true);
    struct stat status;
    if (!replaces || fstat(old.state_->handle, &status) != 0) return 0;
    mode_t mode = status.st_mode & 07777;
    // A group that isn't the old one may do no more than everybody.
    if (fchown(handle, status.st_uid, status.st_gid) != 0 && fchown(handle, uid_t(-1), status.st_gid) != 0)
      mode = (mode & 0707) | ((mode & 07) << 3);
    fchmod(handle, mode);
    return 0;
  }
};

tfile_replacement::tfile_replacement(const tpath& target, int patience) : state_(std::make_unique<tstate>()) {
  state_->real = linked_file(target);
  state_->next.state_->path = target;
  int held = state_->old.open(state_->real, topen::read_write, patience);
  state_->replaces = held == 0;
  int failed = held == 0 || held == fault::file_missing ? state_->make_next() : held;
  if (failed != 0) state_->next.state_->fail(failed);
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
  if (renamed != 0) return next.state_->fail(renamed);
  state_->beside = {};
  state_->old.close();
  int flushed = flush_folder(state_->real.folder());
  return flushed != 0 ? next.state_->fail(flushed) : 0;
}

namespace {

int read_rest(tfile& file, std::string& bytes) {
  bytes.resize(std::size_t(file.size()));
  std::size_t done = 0;
  // Some files tell no size, or grow.
  while (!file.at_end()) {
    if (done == bytes.size()) bytes.resize(done + window_size);
    done += file.read_some({reinterpret_cast<unsigned char*>(bytes.data()) + done, bytes.size() - done});
  }
  bytes.resize(done);
  return file.result();
}

// `make` gives the new bytes while no other program can change the old file, or says that it stays.
template <class T>
int replace_by(const tpath& path, T make) {
  for (;;) {
    tfile_replacement next(path, whole_file_patience);
    std::string bytes;
    if (next.result() != 0 || !make(next.old_file(), bytes)) return next.result();
    next.file().write(bytes);
    // Another program may have made the first version meanwhile.
    if (next.commit() != fault::file_exists) return next.file().close();
  }
}

}  // namespace

int read_whole_file(const tpath& path, std::string& bytes) {
  bytes.clear();
  tfile file;
  int failed = file.open(path, topen::read, whole_file_patience);
  return failed != 0 ? failed : read_rest(file, bytes);
}

int replace_whole_file(const tpath& path, std::string_view bytes) {
  return replace_by(path, [&](tfile&, std::string& next) { return next = bytes, true; });
}

int change_whole_file(const tpath& path, const std::function<void(std::string& bytes)>& change) {
  int failed = 0;
  int result = replace_by(path, [&](tfile& old_file, std::string& bytes) {
    if (old_file.is_open()) failed = read_rest(old_file, bytes);
    if (failed != 0) return false;
    std::string old = bytes;
    change(bytes);
    return bytes != old;
  });
  return failed != 0 ? failed : result;
}

int erase_file(const tpath& path) {
  return while_held(path, [&] { return unlink(path.native().c_str()) == 0 ? 0 : file_result(errno); });
}

int rename_file(const tpath& from, const tpath& to) {
  return while_held(from, [&] { return rename_to_free_name(from, to); });
}

int copy_rest(tfile& from, tfile& to) {
  std::vector<unsigned char> bytes(window_size);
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
