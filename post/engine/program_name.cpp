#include "post/engine/program_name.hpp"

#include "common/text/format.hpp"

#include <algorithm>

namespace kv {

std::string as_program_name(std::string_view comment) {
  std::string name = remove_blanks(comment);
  auto is_other = [](char c) { return !(c >= '0' && c <= '9') && !(lower_char(c) >= 'a' && lower_char(c) <= 'z'); };
  std::ranges::replace_if(name, is_other, '_');
  return name;
}

std::string line_safe(std::string_view text) {
  std::string safe(text);
  std::ranges::replace_if(
      safe, [](unsigned char c) { return c < ' ' || c == 0x7F; }, ' ');
  return safe;
}

std::string comment_safe(std::string_view text) {
  std::string safe = line_safe(text);
  replace_char(safe, '%', ' ');
  return safe;
}

std::string bracket_safe(std::string_view text) {
  std::string safe = line_safe(text);
  replace_char(safe, '(', '<');
  replace_char(safe, ')', '>');
  return safe;
}

}  // namespace kv
