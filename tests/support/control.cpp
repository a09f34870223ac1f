#include "tests/support/control.hpp"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

namespace kv {
namespace {

constexpr double same_place = 1e-6;
// By so much the distances of both ends from the centre may differ: the words are rounded.
constexpr double centre_tolerance = 0.005;
constexpr double pi = std::numbers::pi;

double distance(const tpoint& a, const tpoint& b) { return std::hypot(b.x - a.x, b.y - a.y); }
double angle(const tpoint& way) { return std::atan2(way.y, way.x); }
std::size_t axis_of(char letter, char first) { return static_cast<std::size_t>(letter - first); }

void skip_blanks(std::string_view& text) { text.remove_prefix(std::min(text.find_first_not_of(' '), text.size())); }

// A letter and its number; the letter 0 where the text begins with anything else.
tcontrol_word take_word(std::string_view& text) {
  if (text.empty() || text[0] < 'A' || text[0] > 'Z') return {};
  std::string_view digits = text.substr(1);
  digits = digits.substr(0, digits.find_first_not_of("+-.0123456789"));
  tcontrol_word word{.letter = text[0], .digits = std::string(digits)};
  if (digits.starts_with('+')) digits.remove_prefix(1);
  const char* end = digits.data() + digits.size();
  auto [behind, error] = std::from_chars(digits.data(), end, word.value);
  if (error != std::errc() || behind != end) return {};
  text.remove_prefix(1 + word.digits.size());
  skip_blanks(text);
  return word;
}

std::string without_comments(std::string_view line, std::string_view comment) {
  std::string text;
  while (true) {
    std::size_t start = std::min(line.find(comment), line.size());
    text += line.substr(0, start);
    if (start == line.size() || comment[0] != '(') return text;
    line.remove_prefix(std::min(line.find(')', start), line.size() - 1) + 1);
  }
}

std::string letters_of(const tcontrol_block& block) {
  std::string letters;
  for (const tcontrol_word& word : block.words) letters += word.letter;
  return letters;
}

}  // namespace

const tcontrol_word* tcontrol_block::find(char letter) const {
  auto word = std::ranges::find(words, letter, &tcontrol_word::letter);
  return word == words.end() ? nullptr : &*word;
}

bool tcontrol_block::has(char letter, double value) const {
  return std::ranges::any_of(words, [&](const tcontrol_word& w) { return w.letter == letter && w.value == value; });
}

tcontrol_block read_block(std::string_view line) {
  tcontrol_block block;
  skip_blanks(line);
  if (std::string_view behind = line; line.starts_with('N')) {
    if (tcontrol_word number = take_word(behind); number.letter == 'N') {
      block.number = static_cast<int>(number.value);
      line = behind;
    }
  }
  block.text = line;
  while (!line.empty()) {
    block.words.push_back(take_word(line));
    if (block.words.back().letter != 0) continue;
    block.words.clear();
    break;
  }
  return block;
}

std::vector<tcontrol_block> read_blocks(std::string_view program, std::string_view comment) {
  std::vector<tcontrol_block> blocks;
  while (!program.empty()) {
    std::string_view line = program.substr(0, program.find('\n'));
    program.remove_prefix(std::min(line.size() + 1, program.size()));
    if (line.ends_with('\r')) line.remove_suffix(1);
    blocks.push_back(read_block(without_comments(line, comment)));
  }
  return blocks;
}

tturn turn_about(const tpoint& start, const tpoint& end, const tpoint& centre, bool clockwise) {
  double radius = distance(centre, start);
  if (radius < same_place) throw tcontrol_fault("an arc without radius");
  if (std::fabs(radius - distance(centre, end)) > centre_tolerance) throw tcontrol_fault(std::string(off_its_circle));
  double sweep = angle(end - centre) - angle(start - centre);
  if (distance(start, end) < same_place) sweep = 0;
  if (clockwise) sweep = -sweep;
  while (sweep <= 0) sweep += 2 * pi;
  while (sweep > 2 * pi) sweep -= 2 * pi;
  return {centre, clockwise ? -sweep : sweep};
}

tturn turn_of_radius(const tpoint& start, const tpoint& end, double radius, bool clockwise) {
  double half = distance(start, end) / 2, size = std::fabs(radius);
  if (half < same_place) throw tcontrol_fault("an arc of a radius ends where it begins");
  if (half > size + centre_tolerance) throw tcontrol_fault("an arc has too small a radius");
  double height = std::sqrt(std::max(0.0, size * size - half * half));
  // The centre lies to the left of the way for an arc that turns left by less than half a circle.
  bool left = clockwise == (radius < 0);
  tpoint along = 1 / (2 * half) * (end - start), across{-along.y, along.x};
  tpoint centre = 0.5 * (start + end) + (left ? height : -height) * across;
  double sweep = 2 * std::asin(std::min(1.0, half / size));
  if (radius < 0) sweep = 2 * pi - sweep;
  return {centre, clockwise ? -sweep : sweep};
}

tpoint tcontrol_move::in_plane(const taxes& at) const {
  if (plane == 17) return {at[0], at[1]};
  return plane == 18 ? tpoint{at[2], at[0]} : tpoint{at[1], at[2]};
}

double tcontrol_move::depth(const taxes& at) const { return at[plane == 17 ? 2 : plane == 18 ? 1 : 0]; }

void tcnc_control::run(const tcontrol_block& block) {
  text_ = block.text;
  if (take_block(block)) return;
  const std::string letters = letters_of(block);
  for (const tcontrol_word& word : block.words) {
    if (word.letter == 'G') take_code(word.value);
    else if (word.letter != 'M' && word.letter != 'T' && std::ranges::count(letters, word.letter) > 1)
      refuse("a letter stands twice");
    if (word.letter == 'F') feed = word.value;
  }
  if (letters.find_first_of("XYZ") == std::string::npos && (motion < 2 || letters.find_first_of("IJK") == letters.npos))
    return;
  tcontrol_move move = move_to(target(block));
  if (motion >= 2) move.turn = turn_of(block, move);
  else if (move.start == move.end) return;
  make(move);
}

tcontrol_move tcnc_control::move_to(const taxes& end) const {
  return {place, end, motion, side, plane, motion == 0 ? 0 : feed, {}, text_};
}

void tcnc_control::make(tcontrol_move move) {
  check_move(move);
  last_side_ = side;
  place = move.end;
  add_move(move);
}

void tcnc_control::take_code(double code) {
  int whole = static_cast<int>(code);
  if (whole != code) return;
  if (whole >= 0 && whole <= 3) motion = whole;
  else if (whole >= 17 && whole <= 19) plane = whole;
  else if (whole >= 40 && whole <= 42) side = whole;
  else if (whole == 90 || whole == 91) incremental = whole == 91;
}

taxes tcnc_control::target(const tcontrol_block& block) const {
  taxes to = place;
  for (const tcontrol_word& word : block.words)
    if (word.letter >= 'X' && word.letter <= 'Z') {
      double& axis = to[axis_of(word.letter, 'X')];
      axis = incremental ? axis + length_of(word) : length_of(word);
    }
  return to;
}

tturn tcnc_control::turn_of(const tcontrol_block& block, const tcontrol_move& move) const {
  tpoint start = move.in_plane(move.start), end = move.in_plane(move.end);
  bool clockwise = motion == 2;
  try {
    if (const tcontrol_word* radius = block.find('R')) return turn_of_radius(start, end, length_of(*radius), clockwise);
    const bool by_pole = pole && letters_of(block).find_first_of("IJK") == std::string::npos;
    taxes centre = by_pole ? *pole : absolute_centres ? taxes{} : move.start;
    for (const tcontrol_word& word : block.words)
      if (word.letter >= 'I' && word.letter <= 'K') centre[axis_of(word.letter, 'I')] += length_of(word);
    return turn_about(start, end, move.in_plane(centre), clockwise);
  } catch (const tcontrol_fault& fault) {
    refuse(fault.what());
  }
}

void tcnc_control::check_move(const tcontrol_move& move) const {
  if (move.motion != 0 && move.feed <= 0) refuse("a cut without feed");
  if (move.is_arc() && (move.side == 40) != (last_side_ == 40)) refuse("compensation begins or ends on an arc");
}

}  // namespace kv
