#include "platform/dialogs/entry_order.hpp"

#include <algorithm>

namespace kv {

namespace {

char lower_letter(char c) {
  auto byte = static_cast<unsigned char>(c);
  if ((byte >= 'A' && byte <= 'Z') || (byte >= 0xC0 && byte <= 0xDE && byte != 0xD7))
    return static_cast<char>(byte + 0x20);
  if (byte == 0x8A || byte == 0x8C || byte == 0x8E) return static_cast<char>(byte + 0x10);
  return byte == 0x9F ? '\xFF' : c;
}

// The plain letters under the small ones from E0 on.
constexpr std::string_view plain_letters = "aaaaaaaceeeeiiiidnooooo\xF7ouuuuyty";

char plain_letter(char c) {
  c = lower_letter(c);
  auto byte = static_cast<unsigned char>(c);
  return byte >= 0xE0 ? plain_letters[byte - 0xE0u] : c;
}

bool byte_before(char a, char b) { return static_cast<unsigned char>(a) < static_cast<unsigned char>(b); }

}  // namespace

bool same_entry(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, {}, lower_letter, lower_letter);
}

bool entry_before(std::string_view a, std::string_view b) {
  if (!std::ranges::equal(a, b, {}, plain_letter, plain_letter))
    return std::ranges::lexicographical_compare(a, b, byte_before, plain_letter, plain_letter);
  return std::ranges::lexicographical_compare(a, b, byte_before);
}

}  // namespace kv
