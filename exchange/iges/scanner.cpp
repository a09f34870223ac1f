#include "exchange/iges/scanner.hpp"

#include "common/text/numbers.hpp"

#include <algorithm>
#include <string>

namespace kv {

void tiges_scanner::skip_blanks() { text_.remove_prefix(std::min(text_.find_first_not_of(' '), text_.size())); }

// What follows the last field is a comment, unless one character ends fields and records.
void tiges_scanner::pass_delimiter() {
  const bool is_last = delimiters.record != delimiters.parameter && text_.starts_with(delimiters.record);
  if (text_.empty() || is_last) text_ = {};
  else text_.remove_prefix(1);
}

std::string_view tiges_scanner::read_field() {
  skip_blanks();
  const auto end =
      std::ranges::find_if(text_, [&](char c) { return c == delimiters.parameter || c == delimiters.record; });
  if (end == text_.end()) {
    ran_out_ = true;
    return {};
  }
  const std::string_view field(text_.begin(), end);
  text_.remove_prefix(field.size());
  pass_delimiter();
  return field;
}

int tiges_scanner::read_int() { return text_to_int(read_field()).value_or(0); }

double tiges_scanner::read_real() {
  std::string field(read_field());
  if (field.ends_with(' ')) return 0;
  std::ranges::replace(field, 'D', 'E');
  return kv::read_real(field).value_or(0);
}

tpoint tiges_scanner::read_pair() { return {read_real(), read_real()}; }

tpoint3 tiges_scanner::read_triple() { return {read_real(), read_real(), read_real()}; }

std::string_view tiges_scanner::read_string() {
  skip_blanks();
  std::string_view text;
  if (!text_.starts_with(delimiters.parameter)) {
    const std::size_t letter = text_.find('H');
    const auto length = letter == text_.npos ? std::nullopt : text_to_int(text_.substr(0, letter));
    if (!length || *length < 0) return {};
    text = text_.substr(letter + 1, *length);
    text_.remove_prefix(letter + 1 + text.size());
  }
  pass_delimiter();
  return text;
}

}  // namespace kv
