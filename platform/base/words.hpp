#pragma once
// What stands in a text, in files and fields alike.
#include <charconv>
#include <optional>
#include <string_view>
#include <system_error>

namespace kv {

// The part of the text without the blanks, or other characters, at its ends.
constexpr std::string_view trimmed(std::string_view text, std::string_view blanks = " \t") {
  const std::size_t first = text.find_first_not_of(blanks);
  return first == text.npos ? text.substr(text.size()) : text.substr(first, text.find_last_not_of(blanks) + 1 - first);
}

// The number that the whole text is, with a point for its decimals; none when anything else stands there, be it a blank
// or a plus. A whole number may have another base than ten.
template <class T, class... Base>
std::optional<T> number_of(std::string_view text, Base... base) {
  T number{};
  const char* end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, number, base...);
  return error == std::errc() && stop == end ? std::optional(number) : std::nullopt;
}

}  // namespace kv
