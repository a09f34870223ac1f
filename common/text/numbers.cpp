#include "common/text/numbers.hpp"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace kv {
namespace {

// Takes the sign in front of a number; true for a minus.
bool take_sign(std::string_view& text) {
  const bool minus = text.starts_with('-');
  if (minus || text.starts_with('+')) text.remove_prefix(1);
  return minus;
}

void skip_blanks(std::string_view& text) { text.remove_prefix(std::min(text.find_first_not_of(' '), text.size())); }

// True when all of the text became the number.
template <class T, class... U>
bool convert(std::string_view text, T& number, U... form) {
  const char* end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, number, form...);
  return error == std::errc{} && stop == end;
}

}  // namespace

std::optional<double> read_real(std::string_view text) {
  skip_blanks(text);
  text = text.substr(0, text.find_last_not_of(' ') + 1);
  const bool minus = take_sign(text);
  double number = 0;
  if (text.starts_with('-') || !convert(text, number) || !std::isfinite(number)) return std::nullopt;
  return minus ? -number : number;
}

std::optional<std::int32_t> text_to_int(std::string_view text) {
  skip_blanks(text);
  const bool minus = take_sign(text);
  const bool hexadecimal = text.starts_with('$');
  if (hexadecimal) text.remove_prefix(1);
  std::uint32_t size = 0;
  if (!convert(text, size, hexadecimal ? 16 : 10)) return std::nullopt;
  const std::int64_t number = minus ? -std::int64_t{size} : std::int64_t{size};
  if (number < std::numeric_limits<std::int32_t>::min() || number > std::numeric_limits<std::int32_t>::max())
    return std::nullopt;
  return static_cast<std::int32_t>(number);
}

}  // namespace kv
