#include "platform/dialogs/entry_order.hpp"

#include "platform/base/codepage.hpp"
#include "platform/base/letters.hpp"

#include <algorithm>

namespace kv {

namespace {

// The plain letters under the small ones from E0 on.
constexpr std::string_view plain_letters = "aaaaaaaceeeeiiiidnooooo/ouuuuyty";

char32_t plain_letter(char c) {
  char32_t code = lower_letter(code_point(c));
  return code >= 0xE0 && code <= 0xFF && code != 0xF7 ? static_cast<char32_t>(plain_letters[code - 0xE0]) : code;
}

}  // namespace

bool entry_before(std::string_view a, std::string_view b) {
  if (std::ranges::equal(a, b, {}, plain_letter, plain_letter)) return a < b;
  return std::ranges::lexicographical_compare(a, b, {}, plain_letter, plain_letter);
}

}  // namespace kv
