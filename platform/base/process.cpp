#include "platform/base/process.hpp"

#include "platform/base/stand_ins.hpp"
#include "platform/files/user_folders.hpp"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace kv {
namespace {

// The new program belongs to nobody who would have to wait for its end. Its number comes through the pipe, and a second
// one when it could not be started.
[[noreturn]] void run(const char* program, char* const* arguments, int pipe) {
  setsid();
  if (_Fork() != 0) _exit(0);
  int number = getpid();
  if (write(pipe, &number, sizeof number) == sizeof number) execv(program, arguments);
  if (write(pipe, &number, sizeof number) < 0) _exit(2);
  _exit(1);
}

std::vector<char*> words_of(const tpath& program, const std::vector<std::string>& arguments) {
  std::vector<char*> words{const_cast<char*>(program.native().c_str())};
  for (const std::string& argument : arguments) words.push_back(const_cast<char*>(argument.c_str()));
  words.push_back(nullptr);
  return words;
}

bool read_number(int pipe, int& number) {
  ssize_t got;
  do got = read(pipe, &number, sizeof number);
  while (got < 0 && errno == EINTR);
  return got == sizeof number;
}

int open_lock(const tpath& folder, std::string_view name, int flags) {
  std::string file = (folder / name).native() + ".lock";
  return folder.empty() ? -1 : open(file.c_str(), flags | O_RDWR | O_CLOEXEC, 0600);
}

struct flock whole_file() {
  struct flock lock {};
  lock.l_type = F_WRLCK;
  lock.l_whence = SEEK_SET;
  return lock;
}

bool is_held(const tpath& folder, std::string_view name) {
  int file = open_lock(folder, name, 0);
  if (file < 0) return false;
  struct flock lock = whole_file();
  bool held = fcntl(file, F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
  close(file);
  return held;
}

}  // namespace

tstand_ins& stand_ins() {
  static tstand_ins all;
  return all;
}

std::optional<int> start_program(const tpath& program, const std::vector<std::string>& arguments) {
  if (stand_ins().start_program) {
    stand_ins().start_program(program, arguments);
    return getpid();
  }
  const std::vector<char*> words = words_of(program, arguments);
  int pipe[2];
  if (pipe2(pipe, O_CLOEXEC) != 0) return {};
  pid_t between = fork();
  if (between == 0) run(program.native().c_str(), words.data(), pipe[1]);
  close(pipe[1]);
  while (between > 0 && waitpid(between, nullptr, 0) < 0 && errno == EINTR) {
  }
  int number, failed;
  bool started = read_number(pipe[0], number) && !read_number(pipe[0], failed);
  close(pipe[0]);
  return started ? std::optional(number) : std::nullopt;
}

std::optional<int> run_program(const tpath& program, const std::vector<std::string>& arguments) {
  pid_t started;
  if (posix_spawn(&started, program.native().c_str(), nullptr, nullptr, words_of(program, arguments).data(), environ) !=
      0)
    return std::nullopt;
  int status = 0;
  while (waitpid(started, &status, 0) < 0)
    if (errno != EINTR) return std::nullopt;
  return WIFEXITED(status) ? std::optional(WEXITSTATUS(status)) : std::nullopt;
}

bool hold_lock(std::string_view name) {
  int file = open_lock(runtime_folder(), name, O_CREAT);
  if (file < 0) return true;  // without a folder for locks no program knows of another
  struct flock lock = whole_file();
  // The file stays open on purpose: the system gives the lock back when the program ends.
  if (fcntl(file, F_OFD_SETLK, &lock) == 0 || errno != EAGAIN) return true;
  close(file);
  return false;
}

bool lock_exists(std::string_view name) { return is_held(runtime_folder(), name); }

bool lock_exists_anywhere(std::string_view name) {
  return std::ranges::any_of(runtime_folders(), [&](const tpath& folder) { return is_held(folder, name); });
}

}  // namespace kv
