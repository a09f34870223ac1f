#include "platform/base/letters.hpp"

#include "platform/base/codepage.hpp"

#include <algorithm>

namespace kv {

bool same_name(std::string_view a, std::string_view b) {
  auto lower = [](char c) { return lower_letter(code_point(c)); };
  return std::ranges::equal(a, b, {}, lower, lower);
}

}  // namespace kv
