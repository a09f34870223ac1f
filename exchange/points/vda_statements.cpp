#include "exchange/points/vda_statements.hpp"

#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "exchange/import/imported_elements.hpp"
#include "platform/base/faults.hpp"

#include <algorithm>
#include <array>
#include <optional>
#include <string>

namespace kv {

namespace {

constexpr std::size_t columns = 80;
constexpr std::string_view digits = "0123456789";

// Without blanks, and without the sequence number that ends in the last column.
std::string content_of(std::string_view line) {
  line = line.substr(0, columns);
  if (line.size() == columns) line = line.substr(0, line.find_last_not_of(digits) + 1);
  return remove_blanks(line);
}

int count_behind_slash(std::string_view statement) {
  const std::size_t slash = statement.find('/');
  if (slash == statement.npos) return 0;
  statement.remove_prefix(slash + 1);
  return text_to_int(statement.substr(0, statement.find(','))).value_or(0);
}

std::size_t end_of_run(std::string_view text, std::size_t from, std::string_view characters) {
  return std::min(text.find_first_not_of(characters, from), text.size());
}

// With its exponent, if one follows.
std::size_t number_length(std::string_view text) {
  const std::size_t mantissa = end_of_run(text, 0, "+-.0123456789");
  if (mantissa == text.size() || std::string_view("EeDd").find(text[mantissa]) == text.npos) return mantissa;
  std::size_t first_digit = mantissa + 1;
  if (first_digit < text.size() && (text[first_digit] == '+' || text[first_digit] == '-')) ++first_digit;
  const std::size_t end = end_of_run(text, first_digit, digits);
  return end > first_digit && !text.substr(end).starts_with('.') ? end : mantissa;
}

// Any one character parts the numbers.
std::optional<tpoint3> triple_of(std::string_view text) {
  std::array<double, 3> values{};
  for (double& value : values) {
    std::string field(text.substr(0, number_length(text)));
    text.remove_prefix(std::min(field.size() + 1, text.size()));
    std::ranges::replace_if(
        field, [](char c) { return c == 'D' || c == 'd'; }, 'E');
    const auto number = read_real(field);
    if (!number) return {};
    value = *number;
  }
  return tpoint3{values[0], values[1], values[2]};
}

int read_point_set(tline_reader& lines, const std::function<void(const tpoint3&)>& take) {
  lines.next();
  for (int left = count_behind_slash(content_of(lines.line())); left > 0; --left) {
    lines.next();
    const auto point = triple_of(content_of(lines.line()));
    if (!point) return first_error(lines.error(), fault::wrong_line_in_file);
    take(*point);
    lines.next();
  }
  return 0;
}

}  // namespace

int read_vda_points(tline_reader& lines, const std::function<void(const tpoint3&)>& take) {
  lines.expect_records(columns);
  while (lines.next()) {
    const std::string line = content_of(lines.line());
    const std::size_t equals = line.find('=');
    if (equals == line.npos) continue;
    const std::string_view statement = std::string_view(line).substr(equals + 1);
    if (statement == "END") break;
    if (statement.starts_with("HEADER"))
      for (int left = count_behind_slash(statement); left > 0 && lines.next();) --left;
    if (statement.starts_with("BEGINSET"))
      if (const int error = read_point_set(lines, take)) return error;
  }
  return lines.error();
}

}  // namespace kv
