#include "platform/files/inside/temporary_names.hpp"

#include "platform/base/faults.hpp"
#include "platform/files/file_results.hpp"
#include "platform/files/inside/file_locks.hpp"
#include "platform/files/inside/renaming.hpp"

#include <cerrno>
#include <climits>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <string>
#include <string_view>
#include <sys/file.h>
#include <system_error>
#include <unistd.h>

namespace kv {
namespace {

constexpr std::string_view beginning = ".kelvorane-";

// Only here is it known whether the program still runs. Not every disk tells what another computer has locked.
std::string ending() {
  char computer[HOST_NAME_MAX + 1] = {};
  gethostname(computer, HOST_NAME_MAX);
  return std::string("-") + computer;
}

int rename_to_temporary_name(tpath& path) {
  int result = fault::file_exists;
  for (int number = 0; result == fault::file_exists; ++number) {
    const tpath name = temporary_name(path.folder(), number);
    result = rename_to_free_name(path, name);
    if (result == 0) path = name;
  }
  return result;
}

}  // namespace

tpath temporary_name(const tpath& folder, int number) {
  return folder / (std::string(beginning) + std::to_string(getpid()) + "-" + std::to_string(number) + ending());
}

void clear_temporary_files(const tpath& folder) {
  std::error_code failed;
  std::filesystem::directory_iterator file(folder.empty() ? "." : folder.native(), failed), end;
  for (; !failed && file != end; file.increment(failed)) {
    const std::string name = file->path().filename();
    if (!name.starts_with(beginning)) continue;
    const std::size_t computer = name.find('-', name.find('-', beginning.size()) + 1);
    if (computer == std::string::npos || name.substr(computer) != ending()) continue;
    const pid_t writer = std::atoi(name.c_str() + beginning.size());
    if (writer <= 0 || kill(writer, 0) == 0 || errno != ESRCH) continue;
    // One in a container has another number there, but holds its file.
    const tpath path(file->path().native());
    int handle;
    if (open_locked(path, O_RDWR | O_NOFOLLOW, LOCK_EX, 0, handle, tright::folder) == 0) erase_held(path, handle);
  }
}

int erase_held(const tpath& path, int handle) {
  tpath erased = path;
  int result = unlink(path.native().c_str()) == 0 ? 0 : file_result(errno);
  // Some mounts erase nothing that is open. By the time that it is closed, its name may be that of a newer file.
  const bool makes_room = result == fault::file_in_use;
  if (makes_room) result = rename_to_temporary_name(erased);
  if (handle >= 0) release_handle(handle);
  if (makes_room && result == 0) unlink(erased.native().c_str());
  return result;
}

}  // namespace kv
