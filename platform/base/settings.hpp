#pragma once
// What the programs remember: a tree of keys with typed values under a user's and a machine's root. A key is named from
// its root on, with "\" between the names; letter case doesn't count. A write is seen by every program at once and
// never loses another program's value.
#include "platform/files/path.hpp"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// The key that all of the system's settings stand in.
inline constexpr std::string_view settings_base = "software\\Zemtrova\\Kelvorane";

// What is written under a machine root that this user may not write goes to a tree of his own and is read from there.
enum class tsettings_root { user, machine };

// A value in its stored form, or none. A question for another kind than the stored one answers nothing.
class tsetting {
 public:
  tsetting() = default;
  explicit tsetting(std::int32_t number);
  explicit tsetting(double real);
  explicit tsetting(std::string_view text);
  explicit tsetting(const tpath& path);

  std::optional<std::int32_t> number() const;
  std::optional<double> real() const;  // bit for bit
  std::optional<std::string> text() const;
  std::optional<tpath> path() const;  // stored as a text, but with the machine's own bytes

  bool empty() const { return stored_.empty(); }
  friend bool operator==(const tsetting&, const tsetting&) = default;

  // As it stands in the file of settings; what can't be a value gives none.
  static tsetting from_file(std::string_view stored);
  const std::string& in_file() const { return stored_; }

 private:
  std::string stored_;
};

struct tnamed_setting {
  std::string key, name;
  tsetting value;
};

tsetting read_setting(tsettings_root root, std::string_view key, std::string_view name);

// These answer with a message number, 0 = success. What is missing already counts as erased.
int write_setting(tsettings_root root, std::string_view key, std::string_view name, const tsetting& value);
// The user's, each name once: all of them in one write, or none.
int write_user_settings(std::span<const tnamed_setting> settings);
int erase_setting(tsettings_root root, std::string_view key, std::string_view name);
int make_settings_key(tsettings_root root, std::string_view key);
int erase_settings_key(tsettings_root root, std::string_view key);  // with all keys and values below it

// The names of the keys right below a key, in an order that stays.
std::vector<std::string> settings_subkeys(tsettings_root root, std::string_view key);

}  // namespace kv
