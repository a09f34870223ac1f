#include "common/text/numbers.hpp"

#include "platform/base/words.hpp"

#include <algorithm>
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

}  // namespace

std::optional<double> read_real(std::string_view text) {
  text = trimmed(text, " ");
  const bool minus = take_sign(text);
  if (text.starts_with('-')) return std::nullopt;
  const std::optional<double> number = number_of<double>(text);
  if (!number || !std::isfinite(*number)) return std::nullopt;
  return minus ? -*number : number;
}

std::optional<std::int32_t> text_to_int(std::string_view text) {
  text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
  const bool minus = take_sign(text);
  const bool hexadecimal = text.starts_with('$');
  if (hexadecimal) text.remove_prefix(1);
  const auto size = number_of<std::uint32_t>(text, hexadecimal ? 16 : 10);
  if (!size) return std::nullopt;
  const std::int64_t number = minus ? -std::int64_t{*size} : std::int64_t{*size};
  if (number < std::numeric_limits<std::int32_t>::min() || number > std::numeric_limits<std::int32_t>::max())
    return std::nullopt;
  return static_cast<std::int32_t>(number);
}

}  // namespace kv
