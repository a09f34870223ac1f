#pragma once
// INI files: sections of "key=value" lines, in Windows-1252. Letter case of names doesn't count, and of two sections or
// keys with one name only the first exists.
#include "platform/files/path.hpp"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// The text of an INI file. Whatever a change doesn't name stays as it is, byte for byte.
class tini {
 public:
  tini() = default;
  explicit tini(std::string_view bytes);
  std::string bytes() const;

  // In the order of the file.
  std::vector<std::string> sections() const;
  // Blanks and one pair of quotes round a value don't belong to it.
  std::string text(std::string_view section, std::string_view key, std::string_view missing = "") const;
  // The whole number that a value begins with, 0 when it begins otherwise; `missing` for an empty value too.
  int number(std::string_view section, std::string_view key, int missing = 0) const;
  // The lines of a section but for empty ones and comments (";"), as set_lines() takes them.
  std::vector<std::string> lines(std::string_view section) const;

  // text() gives back every value that is a single line.
  void set(std::string_view section, std::string_view key, std::string_view value);
  void set_lines(std::string_view section, const std::vector<std::string>& lines);
  void erase(std::string_view section, std::string_view key);
  void erase_section(std::string_view section);

 private:
  // Lines from `first` to before `last`.
  struct trange {
    std::size_t first, last;
  };
  std::optional<trange> find_section(std::string_view section) const;
  trange made_section(std::string_view section);  // added at the end when it is missing
  std::optional<std::size_t> find_key(std::string_view section, std::string_view key) const;
  std::size_t end_of_text(trange lines) const;
  void insert(std::size_t at, std::string_view line);

  std::vector<std::string> lines_;  // each with its end
};

// A missing or unreadable file has no sections.
tini read_ini(const tpath& path);
// Makes all changes at once, or none; a missing file is made. Returns a message number, 0 = success.
int change_ini(const tpath& path, const std::function<void(tini&)>& change);

}  // namespace kv
