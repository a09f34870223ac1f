#pragma once
// The system's settings: keys with typed values. The user's own stand under the user root, one sub-key an area
// ("Ambiente", "PosProc\post_mill_01"); what belongs to the installation stands under the machine root.
#include "platform/base/settings.hpp"

#include <cstddef>
#include <string>
#include <string_view>

namespace kv {

class tregistry_key {
 public:
  // Each read answers the default when the value is missing or of another kind.
  int read_int(std::string_view name, int otherwise) const;
  bool read_bool(std::string_view name, bool otherwise) const;  // stored as 1 or 0; any other number is true
  double read_real(std::string_view name, double otherwise) const;
  std::string read_string(std::string_view name, std::string_view otherwise = {}) const;  // at most 255 characters
  tpath read_path(std::string_view name, const tpath& otherwise = {}) const;

  // A key opened for reading only ignores these.
  void write_int(std::string_view name, int value);
  void write_bool(std::string_view name, bool value);
  void write_real(std::string_view name, double value);
  void write_string(std::string_view name, std::string_view text);
  void write_path(std::string_view name, const tpath& path);

  // The names of the keys below, one by one; empty after the last, and then from the first again.
  std::string first_subkey();
  std::string next_subkey();

  bool delete_value(std::string_view name);  // true when there was one and it is gone
  // A key below this one, with everything in it; true when it is gone.
  bool delete_key_tree(std::string_view name);

 private:
  friend tregistry_key open_registry_key(tsettings_root root, std::string_view base, std::string_view sub_key,
                                         bool writable);
  void write(std::string_view name, const tsetting& value);

  tsettings_root root_ = tsettings_root::user;
  std::string path_;
  bool writable_ = false;
  std::size_t next_ = 0;
};

// Opens the key, which is made when it is missing. The base is settings_base for all of the system's own settings.
tregistry_key open_registry_key(tsettings_root root, std::string_view base, std::string_view sub_key, bool writable);

// What the installation says of itself.
tpath read_program_folder();
std::string read_company_name();
std::string read_user_name();

}  // namespace kv
