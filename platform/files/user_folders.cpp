#include "platform/files/user_folders.hpp"

#include "platform/files/files.hpp"

#include <algorithm>
#include <cstdlib>
#include <pwd.h>
#include <string>
#include <sys/stat.h>
#include <unistd.h>

namespace kv {
namespace {

tpath from_environment(const char* name) {
  const char* value = std::getenv(name);
  return tpath(value ? value : "");
}

tpath home() {
  tpath set = from_environment("HOME");
  if (!set.empty()) return set;
  const passwd* user = getpwuid(geteuid());
  return tpath(user ? user->pw_dir : "/");
}

// A relative path in these variables doesn't count.
tpath xdg_folder(const char* name, std::string_view below_home) {
  tpath set = from_environment(name);
  return (set.native().starts_with('/') ? set : home() / below_home) / "kelvorane";
}

bool is_private(const tpath& folder) {
  struct stat status;
  return lstat(folder.native().c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == geteuid() &&
         (status.st_mode & 077) == 0;
}

// Without the number of its screen: ":0" and ":0.0" are the same, and a desktop may use both.
std::string display() {
  std::string name = from_environment("DISPLAY").native();
  std::ranges::replace(name, '/', '_');
  return name.substr(0, name.find('.', name.rfind(':')));
}

}  // namespace

tpath user_settings_folder() {
  tpath set = from_environment("KELVORANE_SETTINGS");
  return set.empty() ? xdg_folder("XDG_CONFIG_HOME", ".config") : set / "user";
}

tpath machine_settings_folder() {
  tpath set = from_environment("KELVORANE_SETTINGS");
  return set.empty() ? tpath("/etc/kelvorane") : set / "machine";
}

tpath user_data_folder() {
  tpath set = from_environment("KELVORANE_DATA");
  return set.empty() ? xdg_folder("XDG_DATA_HOME", ".local/share") : set;
}

tpath runtime_folder() {
  tpath set = from_environment("KELVORANE_RUNTIME");
  if (!set.empty()) make_folder(set);
  // Anybody can make a folder of this name below /tmp, and after "sudo" the session's folder is another user's.
  // A window on another display, such as a remote one, is of no use to who works here.
  std::string own = "kelvorane-" + std::to_string(geteuid()) + display();
  for (const tpath& base : {set, from_environment("XDG_RUNTIME_DIR"), tpath("/tmp")}) {
    if (!base.native().starts_with('/')) continue;
    tpath folder = base / own;
    mkdir(folder.native().c_str(), 0700);
    if (is_private(folder)) return folder;
  }
  return {};
}

std::vector<tpath> runtime_folders() {
  const tpath base = runtime_folder().folder();
  std::vector<tpath> folders;
  for (const std::string& name : list_names(base, "kelvorane-*", tlisted::folders))
    if (is_private(base / name)) folders.push_back(base / name);
  return folders;
}

bool may_write(const tpath& file) {
  auto allowed = [](const tpath& path) { return eaccess(path.native().c_str(), W_OK) == 0; };
  if (file_exists(file) && !allowed(file)) return false;
  // A new version takes the old one's name, so the folder counts too.
  tpath folder = full_path(file).folder();
  while (folder.native().size() > 1 && !folder_exists(folder)) folder = folder.folder();
  return allowed(folder);
}

}  // namespace kv
