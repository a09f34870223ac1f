#include "platform/files/file.hpp"

#include "platform/files/file_results.hpp"
#include "platform/files/inside/file_locks.hpp"
#include "platform/files/inside/temporary_names.hpp"
#include "platform/files/links.hpp"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <tuple>
#include <unistd.h>
#include <utility>

namespace kv {
namespace {

constexpr int ended_early = 100;
constexpr std::size_t window_size = 64 * 1024;

tfile_stamp stamp_from(const struct stat& file) {
  return {static_cast<std::int64_t>(file.st_ino),
          file.st_size,
          file.st_mtim.tv_sec,
          file.st_mtim.tv_nsec,
          file.st_ctim.tv_sec,
          file.st_ctim.tv_nsec};
}

bool has_other_names(int handle) {
  struct stat status;
  return fstat(handle, &status) == 0 && status.st_nlink > 1;
}

// The bytes behind a link, or under a second name, are somebody else's: they stay, and the name gets a new file. So it
// does where the old one can only be held.
int create_locked(const tpath& path, int patience, int& handle) {
  constexpr int flags = O_RDWR | O_CREAT | O_NOFOLLOW;
  if (is_link(path))
    if (const int failed = erase_name(path)) return failed;
  if (const int failed = open_locked(path, flags, LOCK_EX, patience, handle, tright::folder)) return failed;
  if (may_write(handle) && !has_other_names(handle)) return 0;
  const int failed = erase_held(path, std::exchange(handle, -1));
  return failed != 0 ? failed : open_locked(path, flags, LOCK_EX, patience, handle);
}

}  // namespace

tfile_stamp stamp_of(const tpath& path) {
  struct stat status;
  return stat(path.native().c_str(), &status) == 0 ? stamp_from(status) : tfile_stamp{};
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
    int closed = release_handle(std::exchange(handle, -1));
    window.reset();
    start += std::int64_t(at);
    at = filled = 0;
    return closed != 0 ? fail(closed) : result;
  }
};

tfile::tfile() : state_(std::make_unique<tstate>()) {}
tfile::tfile(const tpath& name) : tfile() { state_->path = name; }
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
  bool writes = mode != topen::read && mode != topen::read_held;
  int kind = writes ? LOCK_EX : mode == topen::read ? LOCK_SH : 0;
  tright right = mode == topen::replace ? tright::folder : tright::file;
  int handle = -1;
  int failed = folder_exists(path)     ? file_result(EISDIR)
               : mode == topen::create ? create_locked(path, patience, handle)
                                       : open_locked(path, writes ? O_RDWR : O_RDONLY, kind, patience, handle, right);
  if (failed != 0) return state_->fail(failed);
  state_->adopt(handle, writes && may_write(handle));
  // Emptied only now: until the lock was held, the old bytes were another program's.
  return mode == topen::create && truncate() != 0 ? close() : 0;
}

void tfile::adopt(int open_handle) { state_->adopt(open_handle, true); }
int tfile::fail(int number) { return state_->fail(number); }
int tfile::handle() const { return state_->handle; }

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

tfile_stamp tfile::stamp() const {
  struct stat status;
  return fstat(state_->handle, &status) == 0 ? stamp_from(status) : tfile_stamp{};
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

}  // namespace kv
