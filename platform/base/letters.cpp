#include "platform/base/letters.hpp"

#include "platform/base/codepage.hpp"

#include <algorithm>

namespace kv {

bool same_name(std::string_view a, std::string_view b) {
  auto lower = [](char c) { return lower_letter(code_point(c)); };
  return std::ranges::equal(a, b, {}, lower, lower);
}

bool is_utf8(std::string_view name) {
  for (std::size_t at = 0; at < name.size();)
    if (next_code_point(name, at) == 0xFFFD) return false;
  return true;
}

std::u32string common_form(std::string_view name) {
  std::string utf8 = is_utf8(name) ? std::string(name) : to_utf8(name);
  std::u32string form;
  for (std::size_t at = 0; at < utf8.size();) form += lower_letter(next_code_point(utf8, at));
  return form;
}

}  // namespace kv
