#include "exchange/cnc/iso_blocks.hpp"

#include "common/text/format.hpp"
#include "common/text/numbers.hpp"

#include <algorithm>
#include <utility>

namespace kv {

namespace {

std::string_view take_number(std::string_view& text) {
  constexpr std::size_t longest = 10;
  std::string_view number = text.substr(0, longest);
  number = number.substr(0, number.find_first_not_of("+-.0123456789"));
  text.remove_prefix(number.size());
  return number;
}

// Up to and with the character, or all.
void skip_past(std::string_view& text, char last) {
  const std::size_t at = text.find(last);
  text.remove_prefix(at == text.npos ? text.size() : at + 1);
}

// Up to a ";" outside the comments.
std::string_view take_block(std::string_view& text) {
  std::string_view rest = text;
  while (!rest.empty() && rest[0] != ';') skip_past(rest, rest[0] == '(' ? ')' : rest[0]);
  const std::string_view block = text.substr(0, text.size() - rest.size());
  text = rest.substr(std::min(rest.find_first_not_of(';'), rest.size()));
  return block;
}

bool replace_first(std::string& text, std::string_view word, std::string_view by) {
  const std::size_t at = text.find(word);
  if (at != text.npos) text.replace(at, word.size(), by);
  return at != text.npos;
}

void take_code(double code, tcnc_block& block) {
  using enum tcnc_motion;
  if (code == 0) block.motion = rapid;
  if (code == 1) block.motion = linear;
  if (code == 2) block.motion = clockwise;
  if (code == 3) block.motion = counter_clockwise;
  if (code == 54 || code == 62 || code == 74 || code == 75 || (code >= 81 && code <= 89)) block.motion = none;
  if (code == 92) block.motion = set_position;
  if (code >= 40 && code <= 44) block.compensated = code != 40;
  if (code == 90 || code == 91) block.incremental = code == 91;
}

}  // namespace

double take_cnc_coordinate(std::string_view& text, const tcnc_format& format) {
  constexpr std::size_t padded_length = 8;
  std::string number(take_number(text));
  if (!number.starts_with('+') && !number.starts_with('-')) number.insert(number.begin(), '+');
  if (format.zero_padding && number.size() < padded_length) number.resize(padded_length, '0');
  const double value = read_real(number).value_or(0);
  return (format.implied_decimals && number.find('.') == number.npos ? value / 1000 : value) * format.unit;
}

void tiso_blocks::read_line(std::string_view line) {
  if (format_.dialect != tcnc_dialect::keywords) return read_blocks(remove_blanks(line));
  const std::string text = remove_blanks(line.substr(std::min(line.find_first_not_of(" 0123456789"), line.size())));
  if (text.starts_with(':')) finish();
  open_block_ += text;
}

void tiso_blocks::finish() { read_blocks(std::exchange(open_block_, {})); }

void tiso_blocks::read_blocks(std::string_view text) {
  while (!text.empty()) {
    std::string words = upper_str(take_block(text));
    if (format_.dialect == tcnc_dialect::keywords) words = keywords_as_addresses(std::move(words));
    moves_.follow(block_of(words));
  }
}

// Small letters are increments. The centre of POL serves the next block. CYC goes, since its Y is no axis.
std::string tiso_blocks::keywords_as_addresses(std::string block) {
  constexpr std::pair<std::string_view, std::string_view> addresses[] = {
      {"POSCAH", "G3"}, {"POSCH", "G2"}, {"POSL", "G1"}, {"POS", "G1"}, {"XA", "X"}, {"YA", "Y"},
      {"ZA", "Z"},      {"XI", "x"},     {"YI", "y"},    {"ZI", "z"},   {"CYC", ""}};
  constexpr std::string_view axes = "XYZxyz", centres = "IJKijk";
  for (const auto& [keyword, address] : addresses) replace_first(block, keyword, address);
  if (!replace_first(block, "POL", "")) return block + std::exchange(centre_words_, {});
  for (std::size_t i = 0; i < axes.size(); ++i) replace_char(block, axes[i], centres[i]);
  return centre_words_ = block;
}

tcnc_block tiso_blocks::block_of(std::string_view words) const {
  constexpr double rapid_feed = 5000;
  tcnc_block block;
  bool dwell = false;
  while (!words.empty()) {
    const char letter = words[0];
    words.remove_prefix(1);
    if (letter == '(') {
      skip_past(words, ')');
    } else if (letter == 'G') {
      const double code = read_real(take_number(words)).value_or(0);
      dwell |= code == 4;
      take_code(code, block);
    } else if (letter == 'C' && words.starts_with("R=")) {
      words.remove_prefix(2);
      block.radius = take_cnc_coordinate(words, format_);
    } else if (letter == 'B' || letter == 'R') {
      block.radius = take_cnc_coordinate(words, format_);
    } else if (letter == 'F' && format_.dialect == tcnc_dialect::keywords) {
      const double feed = take_cnc_coordinate(words, format_);
      const bool linear = block.motion.value_or(moves_.motion()) == tcnc_motion::linear;
      if (linear && (feed == 0 || feed >= rapid_feed)) block.motion = tcnc_motion::rapid;
    } else if (std::string_view("xyzijk").find(lower_char(letter)) != words.npos) {
      const double value = take_cnc_coordinate(words, format_);
      if (letter != 'X' || !dwell) take_axis(letter, value, block);
    }
  }
  return block;
}

void tiso_blocks::take_axis(char letter, double value, tcnc_block& block) const {
  const char small = lower_char(letter);
  const bool is_centre = small <= 'k', increment = small == letter;
  tcnc_place& place = is_centre ? block.centre : block.target;
  const int axis = small - (is_centre ? 'i' : 'x');
  if (axis == 1) place.y = {value, increment};
  else if (axis == (format_.is_lathe() ? 2 : 0)) place.x = {value, increment};
  else if (axis == 0) place.y = {value / format_.lathe_divisor, increment};
}

}  // namespace kv
