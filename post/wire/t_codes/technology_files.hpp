#pragma once
// The operator's technology files, which a program can begin with: C lines for cutting conditions and H lines for
// offsets. Each file numbers them from its own start; in the program they follow those of the files before.
#include "platform/base/ini.hpp"

#include <string>
#include <string_view>
#include <vector>

namespace kv {

struct ttechnology_file {
  std::string name;
  int code_base = 0;             // is added to the numbers of its conditions and offsets
  bool has_plain_lines = false;  // without a number, or with 0: it has a condition for the way in
};

class ttechnology_files {
 public:
  // The file lies beside the machine's INI file. Gives the lines for the program; none for a name that it has had.
  // Refuses a file that is missing or has a wrong number.
  std::vector<std::string> add(std::string_view name, const tpath& ini);
  const ttechnology_file* find(std::string_view name) const;

  std::string qaic_line;  // the last one; it stands behind all files

 private:
  // Gives the line its number in the program; false for one that isn't written.
  bool take_line(std::string& line, const std::string& key, ttechnology_file& file);

  std::vector<ttechnology_file> files_;
  int conditions_ = 0;
  bool has_zero_line_ = false;
};

// What the section "wtws" holds for the thousands of a technology number.
struct twire_setting {
  int tension = 0, speed = 0;
  bool in_oil = false;
};
// Refuses a missing entry and values outside 0 to 255.
twire_setting read_wire_setting(const tini& ini, int index);

}  // namespace kv
