#include "post/engine/block_fields.hpp"

#include "common/text/expression.hpp"
#include "common/text/format.hpp"

#include <cstddef>
#include <optional>

namespace kv {
namespace {

bool is_digit(char c) { return c >= '0' && c <= '9'; }

struct tfield_form {
  bool real = false;
  int digits = 0;  // before the point
  int decimals = 0;
  bool keep_point = false, keep_zeros = false;
};

// Whatever a form leaves out keeps its default; none for an unknown type letter.
std::optional<tfield_form> lathe_field_spec(std::string_view spec, int decimals) {
  tfield_form form{.decimals = decimals};
  if (spec.empty()) return form;
  char type = lower_char(spec[0]);
  if (type != 'f' && type != 'i') return std::nullopt;
  form.real = type == 'f';
  if (spec.size() > 1 && is_digit(spec[1])) form.digits = spec[1] - '0';
  if (spec.size() > 2) form.keep_point = spec[2] == '.';
  if (spec.size() > 3 && is_digit(spec[3])) form.decimals = spec[3] - '0';
  if (spec.size() > 4) form.keep_zeros = spec[4] == '0';
  return form;
}

std::string lathe_format_value(double value, const tfield_form& form) {
  std::string text = real_to_str(value, form.real ? form.decimals : 0);
  bool negative = text.starts_with('-');
  if (negative) text.erase(0, 1);
  std::size_t point = text.find('.'), digits = point == std::string::npos ? text.size() : point;
  if (auto wanted = static_cast<std::size_t>(form.digits); digits < wanted) text.insert(0, wanted - digits, '0');
  if (point != std::string::npos && !form.keep_zeros) {
    while (text.back() == '0') text.pop_back();
    if (text.back() == '.' && !form.keep_point) text.pop_back();
  }
  return negative ? "-" + text : text;
}

std::string with_values(std::string_view text, std::span<const float> values) {
  constexpr int value_decimals = 3;
  std::string filled;
  for (std::size_t open; (open = text.find('%')) != std::string_view::npos;) {
    filled += text.substr(0, open);
    text.remove_prefix(open);
    std::size_t close = text.find('%', 2);
    if (text.size() < 3 || text[1] < '1' || text[1] > '9' || close == std::string_view::npos) {
      filled += '%';
      text.remove_prefix(1);
      continue;
    }
    auto form = lathe_field_spec(text.substr(2, close - 2), value_decimals);
    if (!form) break;
    auto number = static_cast<std::size_t>(text[1] - '1');
    filled += lathe_format_value(number < values.size() ? double{values[number]} : 0, *form);
    text.remove_prefix(close + 1);
  }
  return filled.append(text);
}

std::string with_results(std::string_view text) {
  std::string filled;
  for (std::size_t open; (open = text.find('{')) != std::string_view::npos;) {
    std::size_t close = std::min(text.find('}', open), text.size());
    std::string_view inside = text.substr(open + 1, close - open - 1);
    std::size_t comma = std::min(inside.find(','), inside.size());
    auto form = lathe_field_spec(inside.substr(std::min(comma + 1, inside.size())), 0);
    filled += text.substr(0, open);
    if (form && !inside.empty())
      filled += lathe_format_value(evaluate_expression(inside.substr(0, comma)).value, *form);
    else filled += text.substr(open, close + 1 - open);
    text.remove_prefix(std::min(close + 1, text.size()));
  }
  return filled.append(text);
}

}  // namespace

std::string fill_block_fields(std::string_view text, std::span<const float> values) {
  return with_results(with_values(text, values));
}

}  // namespace kv
