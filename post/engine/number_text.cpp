#include "post/engine/number_text.hpp"

#include "post/engine/post_error.hpp"

#include <array>
#include <charconv>
#include <cmath>
#include <cstddef>
#include <cstdlib>

namespace kv {
namespace {

constexpr double farthest = 1e9;
constexpr std::array powers = {1.0, 10.0, 100.0, 1000.0, 10000.0, 100000.0};

double power_of_ten(int decimals) { return powers.at(static_cast<std::size_t>(decimals)); }

}  // namespace

std::int64_t whole_steps(double value, int decimals) {
  if (!(std::fabs(value) < farthest)) refuse(fault::value_out_of_range);
  return std::llround(value * power_of_ten(decimals));
}

double round_to(double value, int decimals) {
  return static_cast<double>(whole_steps(value, decimals)) / power_of_ten(decimals);
}

int whole_number(double value) { return static_cast<int>(whole_steps(value, 0)); }

void append_number(std::string& text, double value, tnumber_form form) {
  std::int64_t steps = whole_steps(value, form.decimals);
  if (steps < 0) text += '-';
  else if (form.plus) text += '+';
  std::int64_t digits = std::abs(steps), one = static_cast<std::int64_t>(power_of_ten(form.decimals));
  if (form.point == tpoint_form::absent) return append_integer(text, digits);
  append_integer(text, digits / one);
  text += form.decimal_sign;
  append_integer(text, digits % one, form.decimals);
  if (form.point == tpoint_form::padded) return;
  while (text.back() == '0') text.pop_back();
  if (text.back() == form.decimal_sign && form.point == tpoint_form::dropped) text.pop_back();
}

void append_integer(std::string& text, std::int64_t value, int width) {
  std::array<char, 24> buffer;
  char* end = std::to_chars(buffer.begin(), buffer.end(), value).ptr;
  for (auto digits = end - buffer.data(); digits < width; ++digits) text += '0';
  text.append(buffer.data(), end);
}

}  // namespace kv
