#include "exchange/cnc/iso_words.hpp"

#include "common/text/format.hpp"
#include "common/text/numbers.hpp"

#include <algorithm>
#include <string>
#include <utility>

namespace kv {

namespace {

bool contains(std::string_view characters, char c) { return characters.find(c) != characters.npos; }

std::string_view take_run(std::string_view& text, auto belongs) {
  const auto end = std::ranges::find_if_not(text, belongs);
  const std::string_view run = text.substr(0, static_cast<std::size_t>(end - text.begin()));
  text.remove_prefix(run.size());
  return run;
}

// Eight characters with the sign. Nothing stays nothing.
std::string with_last_zeros(std::string_view number) {
  constexpr std::size_t padded_length = 8;
  std::string text(number);
  if (text.find_first_of("0123456789") == text.npos) return {};
  if (text[0] != '+' && text[0] != '-') text.insert(text.begin(), '+');
  if (text.size() < padded_length) text.resize(padded_length, '0');
  return text;
}

// Of the comment in brackets, or the text in quotes, with which the words begin; 0 without one.
std::size_t text_length(std::string_view words) {
  constexpr std::pair<std::string_view, std::string_view> brackets[] = {{"(\"", "\")"}, {"(", ")"}, {"=\"", "\""}};
  for (const auto& [opening, closing] : brackets) {
    const std::size_t end = words.starts_with(opening) ? words.find(closing, opening.size()) : words.npos;
    if (end != words.npos) return end + closing.size();
  }
  return words.starts_with('(') ? words.size() : 0;
}

// Letters with what follows them. The value belongs to the last letter, since each address has its own.
struct tiso_word {
  std::string_view name, number;
  bool behind_comma = false;
  bool named = false;       // "RND=8"
  bool expression = false;  // "#4", "=R1", "R1": a value that only the control knows

  char letter() const { return name.back(); }
};

tiso_word take_word(std::string_view& words) {
  tiso_word word{take_run(words, is_cnc_letter)};
  word.named = word.name.size() > 1 && words.starts_with('=');
  if (word.named) words.remove_prefix(1);
  word.number = take_run(words, is_cnc_digit);
  const bool is_number = read_real(word.number).has_value() && !words.starts_with('=');  // "X1=" is an axis
  word.expression = !is_number && (!word.number.empty() || (!words.empty() && contains("=#[<%$", words[0])));
  if (!is_number) word.number = {};
  return word;
}

class tiso_reading {
 public:
  tiso_reading(const tcnc_format& format, tcnc_motion running) : format_(format), running_(running) {}
  void take(const tiso_word& word);
  tcnc_block finish();

 private:
  void take_name(std::string_view name);
  void take_number(char letter, std::string_view number);
  void take_code(double code);
  void take_function(double code);
  void take_feed(double feed);
  void take_axis(char letter, double value);
  bool is_path_letter(char letter) const;
  bool has_place() const { return block_.target.x || block_.target.y; }
  bool turns_corner(tcnc_motion motion) const;

  const tcnc_format& format_;
  tcnc_motion running_;
  tcnc_block block_;
  bool dwell_ = false, set_up_ = false, zero_shift_ = false;
  bool stops_ = false;                               // behind a rapid move it is for a tool change
  bool named_value_ = false;                         // rounds or bends the move that stands beside it
  bool corner_value_ = false, corner_code_ = false;  // "R8", beside "G36" on a mill
  bool increment_ = false, function_ = false;        // of a lathe, "U5" and "M8"
  bool cycle_ = false;                               // or the like
};

// An axis or a centre that the drawing shows.
bool tiso_reading::is_path_letter(char letter) const {
  return contains(format_.is_lathe() ? "xzik" : "xyij", lower_char(letter));
}

void tiso_reading::take_code(double code) {
  using enum tcnc_motion;
  if (code == 0) block_.motion = rapid;
  if (code == 1) block_.motion = linear;
  if (code == 2) block_.motion = clockwise;
  if (code == 3) block_.motion = counter_clockwise;
  if (code == 62 || code == 74 || code == 75 || (code >= 81 && code <= 89)) block_.motion = none;
  if (code == 92) block_.motion = set_position;
  if (code >= 40 && code <= 44) block_.compensated = code != 40;
  if (code == 90 || code == 91) block_.incremental = code == 91;
  dwell_ |= code == 4;
  set_up_ |= code >= 10 && code < 11;  // values for the control
  zero_shift_ |= code == 54;
  cycle_ |= code == 4 || code == 28 || (code >= 70 && code <= 89) || code >= 100;
  block_.other_values |= cycle_ || (code >= 32 && code < 35);
  corner_code_ |= code == 24 || code == 25 || code == 36 || code == 39;
  block_.unread |= !format_.is_lathe() && (code == 20 || code == 70);  // inches
}

void tiso_reading::take_function(double code) {
  block_.leaves_work |= code == 2 || code == 30 || code == 6;
  stops_ |= code == 0;
}

void tiso_reading::take_feed(double feed) {
  constexpr double rapid_feed = 5000;
  const bool linear = block_.motion.value_or(running_) == tcnc_motion::linear;
  if (linear && (feed == 0 || feed >= rapid_feed)) block_.motion = tcnc_motion::rapid;
}

void tiso_reading::take_axis(char letter, double value) {
  const char small = lower_char(letter);
  const bool is_centre = small <= 'k', increment = small == letter;
  tcnc_place& place = is_centre ? block_.centre : block_.target;
  const int axis = small - (is_centre ? 'i' : 'x');
  if (axis == 1) place.y = {value, increment};
  else if (axis == (format_.is_lathe() ? 2 : 0)) place.x = {value, increment};
  else if (axis == 0) place.y = {value / format_.lathe_divisor, increment};
  block_.helical |= small == 'z' && !format_.is_lathe();
}

void tiso_reading::take_name(std::string_view name) {
  const bool is_helix = name.ends_with("TURN"), is_of_spindle = name.ends_with("SPOS") || name.ends_with("LIMS");
  block_.helical |= is_helix;
  named_value_ |= !is_helix && !is_of_spindle;
}

void tiso_reading::take_number(char letter, std::string_view number) {
  const double plain = read_real(number).value_or(0), value = cnc_coordinate(number, format_).value_or(0);
  if (letter == 'G') take_code(plain);
  if (letter == 'M') take_function(plain);
  if (letter == 'F' && format_.dialect == tcnc_dialect::keywords) take_feed(value);
  if (letter == 'B' || letter == 'R') block_.radius = value;
  if (contains("xyzijk", lower_char(letter))) take_axis(letter, value);
  increment_ |= (letter == 'U' || letter == 'W') && value != 0;
  corner_value_ |= plain != 0 && contains(format_.is_lathe() ? "ACIKR" : "R", letter);
  function_ |= letter == 'M';
}

void tiso_reading::take(const tiso_word& word) {
  const char letter = word.letter();
  const bool is_place = is_path_letter(letter), is_radius = letter == 'R' || letter == 'B';
  if (set_up_ ? is_place : dwell_ && letter == 'X') return;
  if (word.named && !word.name.ends_with("CR")) return take_name(word.name);
  block_.other_values |= word.expression;

  const bool has_number = !word.number.empty();
  const bool is_corner = word.behind_comma && contains("ACR", letter);               // ",R8"
  const bool has_parameter = word.name.size() == 2 && is_path_letter(word.name[0]);  // "XR1"
  if (has_number && is_corner) block_.unread |= read_real(word.number) != 0.0;
  else if ((has_number && has_parameter) || (word.expression && is_place)) block_.unread = true;
  else if (has_number) take_number(letter, word.number);
  else if (word.expression && is_radius) block_.radius = 0;  // reaches nowhere
}

bool tiso_reading::turns_corner(tcnc_motion motion) const {
  if (!corner_value_ || block_.other_values || motion == tcnc_motion::rapid) return false;
  const bool straight = motion == tcnc_motion::linear;
  if (format_.is_lathe()) return straight && has_place();
  return corner_code_ && (straight || !has_place() || block_.has_centre());  // else it is the radius of an arc
}

tcnc_block tiso_reading::finish() {
  using enum tcnc_motion;
  if (zero_shift_ && !block_.motion && has_place()) block_.motion = none;
  const tcnc_motion motion = block_.motion.value_or(running_);
  const bool moves = block_.motion && motion != none && motion != set_position;
  const bool increments = format_.is_lathe() && increment_ && !cycle_ && !function_;
  block_.unread |= named_value_ && (moves || has_place());
  block_.unread |= format_.dialect == tcnc_dialect::iso && (increments || turns_corner(motion));
  block_.leaves_work |= stops_ && motion == rapid;
  return std::move(block_);
}

}  // namespace

bool is_cnc_digit(char c) { return contains("+-.0123456789", c); }
bool is_cnc_letter(char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); }

std::optional<double> cnc_coordinate(std::string_view text, const tcnc_format& format) {
  constexpr std::size_t longest = 10;
  const std::string_view number = take_run(text, is_cnc_digit).substr(0, longest);
  const auto value = read_real(format.zero_padding ? with_last_zeros(number) : number);
  if (!value) return {};
  return (format.implied_decimals && !contains(number, '.') ? *value / 1000 : *value) * format.unit;
}

std::string without_cnc_texts(std::string_view words) {
  std::string rest;
  while (!words.empty()) {
    const std::size_t start = std::min(words.find_first_of("(="), words.size());
    rest += words.substr(0, start);
    words.remove_prefix(start);
    const std::size_t length = text_length(words);
    if (length == 0) rest += words.substr(0, 1);
    words.remove_prefix(std::min(std::max<std::size_t>(length, 1), words.size()));
  }
  return rest;
}

tcnc_block read_iso_words(std::string_view words, const tcnc_format& format, tcnc_motion running) {
  tiso_reading reading(format, running);
  bool behind_comma = false;
  while (!words.empty()) {
    if (is_cnc_letter(words[0])) {
      tiso_word word = take_word(words);
      word.behind_comma = behind_comma;
      reading.take(word);
      behind_comma = false;
    } else {
      behind_comma = words[0] == ',';
      words.remove_prefix(1);
    }
  }
  return reading.finish();
}

bool are_iso_words(std::string_view text) {
  while (!text.empty()) {
    if (!is_cnc_letter(text[0])) return false;
    const tiso_word word = take_word(text);
    const bool is_address = word.name.size() == 1 || (word.named && word.name == "CR");
    if (!is_address || word.number.empty()) return false;
  }
  return true;
}

}  // namespace kv
