#include "post/framework/number_text.hpp"

#include "post/framework/post_error.hpp"

#include <array>
#include <charconv>
#include <cmath>
#include <cstddef>

namespace kv {
namespace {

constexpr double farthest = 1e9;
constexpr std::array powers = {1.0, 10.0, 100.0, 1000.0, 10000.0, 100000.0};

double power_of_ten(int decimals) { return powers.at(static_cast<std::size_t>(decimals)); }

}  // namespace

std::int64_t whole_steps(double value, int decimals) {
  if (!(std::fabs(value) < farthest)) refuse(post_fault::value_out_of_range);
  return std::llround(value * power_of_ten(decimals));
}

double round_to(double value, int decimals) {
  return static_cast<double>(whole_steps(value, decimals)) / power_of_ten(decimals);
}

int whole_number(double value) { return static_cast<int>(whole_steps(value, 0)); }

void append_number(std::string& text, double value, tnumber_form form) {
  std::int64_t steps = whole_steps(value, form.decimals);
  std::array<char, 24> buffer;
  char* const end = buffer.end();
  char* first = end;
  std::uint64_t rest = static_cast<std::uint64_t>(steps < 0 ? -steps : steps);
  char* last = end;  // behind the last digit that stays
  for (int i = 0; i < form.decimals; ++i, rest /= 10) {
    *--first = static_cast<char>('0' + rest % 10);
    if (*first == '0' && last == first + 1 && form.point != tpoint_form::padded) last = first;
  }
  *--first = '.';
  if (last == first + 1 && form.point == tpoint_form::dropped) last = first;
  do *--first = static_cast<char>('0' + rest % 10);
  while ((rest /= 10) != 0);
  if (steps < 0) *--first = '-';
  text.append(first, last);
}

void append_integer(std::string& text, std::int64_t value, int width) {
  std::array<char, 24> buffer;
  char* end = std::to_chars(buffer.begin(), buffer.end(), value).ptr;
  for (auto digits = end - buffer.data(); digits < width; ++digits) text += '0';
  text.append(buffer.data(), end);
}

}  // namespace kv
