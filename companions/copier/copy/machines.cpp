#include "companions/copier/copy/machines.hpp"

#include "common/text/format.hpp"
#include "platform/base/codepage.hpp"
#include "platform/base/letters.hpp"
#include "platform/base/words.hpp"

namespace kv {

bool tcopier_machine::takes_scripts() const { return same_name(code, "sbl"); }
bool tcopier_machine::takes_bare_names() const { return code == "#0"; }
bool tcopier_machine::takes_end_of_text() const { return same_name(code, "GEO"); }

std::string tcopier_machine::ending() const {
  return code.empty() ? "" : takes_bare_names() ? "." : "." + to_utf8(code);
}

std::string tcopier_machine::output_name(const std::string& file_name) const {
  return code.empty() || file_name.empty() ? file_name : file_name.substr(0, file_name.rfind('.')) + ending();
}

std::vector<tcopier_machine> read_copier_machines(const tini& ini) {
  constexpr int most_machines = 50;
  constexpr std::size_t longest_value = 39, longest_code = 3;
  std::vector<tcopier_machine> machines;
  for (int number = 1; number <= most_machines; ++number) {
    const std::string value = ini.text("kelvo_copier", "maq" + int_to_str(number)).substr(0, longest_value);
    if (value.empty()) break;
    const std::size_t comma = value.find(',');
    const std::string code = comma == value.npos ? "" : value.substr(comma + 1);
    machines.push_back({value.substr(0, comma), std::string(trimmed(code).substr(0, longest_code))});
  }
  return machines;
}

std::string file_name_of_title(std::string title) {
  for (const char refused : std::string_view("\"*/:<>?\\|")) replace_char(title, refused, '_');
  return title;
}

}  // namespace kv
