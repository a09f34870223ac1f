#pragma once
// Numbers as text, the same on every machine whatever its locale, and the plain editing of texts. Letters are
// A to Z only: accented ones stay as they are.
#include <cstdint>
#include <string>
#include <string_view>

namespace kv {

std::string int_to_str(std::int64_t n);
// Upper-case digits, filled up with "0" to the width; a negative number as its 64-bit two's complement.
std::string int_to_hex(std::uint64_t n, int width);
// Fixed point, rounded half away from zero by the first 18 significant digits: 0.125 gives 0.13, but 1.005, which is
// held as 1.00499..., gives 1.00. Never "-0"; NAN, INF and -INF for what is no number.
std::string real_to_str(double x, int decimals);
// A diameter in inches: 3/8", 1 1/4", or the screw size #4 to #12.
std::string inch_size_text(double inches);

// left, blanks, right: at least `width` characters. An empty left text aligns the right one.
std::string pad_between(std::string_view left, std::string_view right, int width);
std::string repeat_char(int n, char c);
std::string spaces(int n);

char lower_char(char c);
std::string upper_str(std::string_view text);
std::string lower_str(std::string_view text);
void replace_char(std::string& text, char from, char to);
void delete_char(std::string& text, char c);
std::string remove_blanks(std::string_view text);
std::string remove_tabs(std::string_view text);

}  // namespace kv
