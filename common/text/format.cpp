#include "common/text/format.hpp"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstddef>

namespace kv {
namespace {

template <class T>
std::string digits_of(T n, int base = 10) {
  std::array<char, 24> buffer;
  return {buffer.data(), std::to_chars(buffer.begin(), buffer.end(), n, base).ptr};
}

// The number after the one that the digits show.
std::string next_number(std::string digits) {
  digits.insert(0, 1, '0');
  const std::size_t last = digits.find_last_not_of('9');
  ++digits[last];
  std::fill(digits.begin() + static_cast<std::ptrdiff_t>(last) + 1, digits.end(), '0');
  return digits.erase(0, digits.find_first_not_of('0'));
}

// x * 10^decimals as whole digits, by the decimal expansion of x to 18 significant digits.
std::string scaled_digits_exact(double x, int decimals) {
  constexpr std::size_t significant = 18;
  std::array<char, 32> buffer;  // d.ddddde+xx
  const char* end = std::to_chars(buffer.begin(), buffer.end(), x, std::chars_format::scientific, significant - 1).ptr;
  std::string digits(buffer.data(), significant + 1);
  digits.erase(1, 1);
  const char* sign = buffer.data() + significant + 2;
  int exponent = 0;
  std::from_chars(sign + 1, end, exponent);

  const int length = (*sign == '-' ? -exponent : exponent) + 1 + decimals;
  if (length < 0) return "0";
  const auto kept = static_cast<std::size_t>(length);
  const bool up = kept < significant && digits[kept] >= '5';
  digits.resize(kept, '0');
  return up ? next_number(digits) : digits;
}

// The same, through an integer wherever the product's own error can't change the last digit.
std::string scaled_digits(double x, int decimals) {
  constexpr std::array powers = {1.0, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9};
  constexpr double largest = 1e12;  // neighbouring doubles are 0.00012 apart there
  const auto place = static_cast<std::size_t>(decimals);
  if (const double scaled = place < powers.size() ? x * powers[place] : largest; scaled < largest) {
    const auto whole = static_cast<std::int64_t>(scaled);
    const double fraction = scaled - static_cast<double>(whole);
    if (std::fabs(fraction - 0.5) > 0.001) return digits_of(fraction > 0.5 ? whole + 1 : whole);
  }
  return scaled_digits_exact(x, decimals);
}

char upper_char(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }

std::string without(std::string_view text, char c) {
  std::string rest(text);
  std::erase(rest, c);
  return rest;
}

}  // namespace

std::string int_to_str(std::int64_t n) { return digits_of(n); }

std::string int_to_hex(std::uint64_t n, int width) {
  std::string digits = upper_str(digits_of(n, 16));
  return repeat_char(width - static_cast<int>(digits.size()), '0') + digits;
}

std::string real_to_str(double x, int decimals) {
  if (std::isnan(x)) return "NAN";
  if (std::isinf(x)) return x < 0 ? "-INF" : "INF";
  const auto behind = static_cast<std::size_t>(std::max(decimals, 0));
  std::string text = scaled_digits(std::fabs(x), static_cast<int>(behind));
  const bool negative = x < 0 && text.find_first_not_of('0') != std::string::npos;
  if (text.size() <= behind) text.insert(0, behind + 1 - text.size(), '0');
  if (behind > 0) text.insert(text.size() - behind, 1, '.');
  if (negative) text.insert(0, 1, '-');
  return text;
}

std::string inch_size_text(double inches) {
  struct tscrew {
    double inches;
    const char* text;
  };
  constexpr std::array<tscrew, 6> screws = {
      {{0.1221, "#4"}, {0.125, "#5"}, {0.138, "#6"}, {0.164, "#8"}, {0.19, "#10"}, {0.216, "#12"}}};
  for (const tscrew& screw : screws)
    if (std::fabs(inches - screw.inches) < 0.0001) return screw.text;

  const double whole = std::trunc(inches);
  long numerator = std::lround((inches - whole) * 32);
  long denominator = 32;
  while (numerator != 0 && numerator % 2 == 0) numerator /= 2, denominator /= 2;
  std::string text;
  if (whole >= 1) text = real_to_str(whole, 0);
  if (whole >= 1 && numerator != 0) text += ' ';
  if (numerator != 0) text += int_to_str(numerator) + '/' + int_to_str(denominator);
  return text += '"';
}

std::string pad_between(std::string_view left, std::string_view right, int width) {
  std::string text(left);
  text += spaces(width - static_cast<int>(left.size() + right.size()));
  return text += right;
}

std::string repeat_char(int n, char c) { return std::string(static_cast<std::size_t>(std::max(n, 0)), c); }
std::string spaces(int n) { return repeat_char(n, ' '); }

char lower_char(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }

std::string upper_str(std::string_view text) {
  std::string upper(text);
  std::transform(upper.begin(), upper.end(), upper.begin(), upper_char);
  return upper;
}

std::string lower_str(std::string_view text) {
  std::string lower(text);
  std::transform(lower.begin(), lower.end(), lower.begin(), lower_char);
  return lower;
}

void replace_char(std::string& text, char from, char to) { std::replace(text.begin(), text.end(), from, to); }
void delete_char(std::string& text, char c) { std::erase(text, c); }
std::string remove_blanks(std::string_view text) { return without(text, ' '); }
std::string remove_tabs(std::string_view text) { return without(text, '\t'); }

}  // namespace kv
