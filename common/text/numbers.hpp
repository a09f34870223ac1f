#pragma once
// Text to numbers, always with a point for the decimals. What an operator types into a numeric field is an expression:
// see expression.hpp.
#include <cstdint>
#include <optional>
#include <string_view>

namespace kv {

// A whole text that is a number as files hold it: sign, digits, point and exponent are optional, blanks around it are
// ignored.
std::optional<double> read_real(std::string_view text);
// A whole 32-bit number, decimal or "$" and hexadecimal, with an optional sign; only blanks before it are ignored.
std::optional<std::int32_t> text_to_int(std::string_view text);

}  // namespace kv
