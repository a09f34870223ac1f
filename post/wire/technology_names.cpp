#include "post/wire/technology_names.hpp"

#include "common/text/format.hpp"

#include <algorithm>
#include <cstddef>

namespace kv {

std::string technology_on_control(const tini& ini, std::string_view name) {
  constexpr std::size_t longest = 80;
  return ini.text("tec", name, name).substr(0, longest);
}

std::string take_field(std::string& name) {
  std::string field = name.substr(0, name.find(','));
  name.erase(0, field.size() + 1);
  return field;
}

std::string line_safe(std::string_view text) {
  std::string safe(text);
  std::ranges::replace_if(
      safe, [](unsigned char c) { return c < ' ' || c == 0x7F; }, ' ');
  return safe;
}

std::string bracket_safe(std::string_view text) {
  std::string safe = line_safe(text);
  replace_char(safe, '(', '<');
  replace_char(safe, ')', '>');
  return safe;
}

}  // namespace kv
