#include "post/lathe/tests/lathe_control.hpp"

#include "common/geometry/foundations.hpp"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <utility>

namespace kv {
namespace {

constexpr double unknown = std::numeric_limits<double>::quiet_NaN();
constexpr double rounded = 0.002;  // a way of this length may be missing, too

using ttexts = std::vector<std::pair<std::string_view, std::string_view>>;

// What a machine writes in place of the usual words.
const std::map<std::string_view, ttexts> own_words{
    {"post_lathe_02", {{"#", ""}}},
    {"post_lathe_04",
     {{"POS L ", "G1 "},   {"POS C H ", "G2 "}, {"POS C AH ", "G3 "}, {"POS ", "G1 "}, {"POL ", "G110 "},
      {"CYC CALL 2 ", ""}, {"C OFF R0", ""},    {"TCL ", "T"},        {"X A ", "XA"},  {"Z A ", "ZA"},
      {"X1 -", "X1 "},     {"X2 -", "X2 "},     {"XA-", "X"},         {"XA", "X"},     {"ZA", "Z"},
      {"F ", "F"},         {"S ", "S"},         {"R ", "R"},          {"M90", "G40"},  {"M91", "G42"},
      {"M92", "G41"}}},
    {"post_lathe_09", {{"LIMS=", "Q"}, {"CR=", "R"}}},
    {"post_lathe_11", {{" B", " R"}}},
    {"post_lathe_17", {{":", ""}}},
    {"post_lathe_18", {{"M20", "M"}}},
    {"post_lathe_21", {{"T1=", "T"}, {"S4=", "S"}, {"M4=", "M"}, {" B", " R"}}},
    {"post_lathe_23", {{"G46", "G41"}}},
    {"post_lathe_24",
     {{"RAPID ABS", "G0"},
      {"LINE ABS", "G1"},
      {"ARC|RADIUS ABS CCW", "G2"},
      {"ARC|RADIUS ABS CW", "G3"},
      {"AUXFUN ", ""}}},
};

void replace_all(std::string& text, std::string_view from, std::string_view to) {
  for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
    text.replace(at, from.size(), to);
}

void exchange(std::string& text, std::string_view one, std::string_view other) {
  replace_all(text, one, "?");
  replace_all(text, other, one);
  replace_all(text, "?", other);
}

std::string without_comment(std::string_view line) {
  std::string text(line.substr(0, line.find(';')));
  for (std::size_t at = 0; text.find("CYCLE") == std::string::npos && (at = text.find('(')) != std::string::npos;)
    text.erase(at, text.find(')', at) + 1 - at);
  return text;
}

// The lines in the words that most lathes have.
std::vector<std::string> usual_lines(std::string_view machine, std::string_view program, bool turns_inverted) {
  std::vector<std::string> lines;
  const auto own = own_words.find(machine);
  const bool conversational = machine == "post_lathe_04", has_plain_numbers = machine == "post_lathe_24";
  while (!program.empty()) {
    std::string text = without_comment(program.substr(0, program.find('\r')));
    program.remove_prefix(std::min(program.find('\n'), program.size() - 1) + 1);
    if (has_plain_numbers) text.erase(0, 5);
    if (conversational) text.erase(0, text.find('.') == 4 ? 5 : 1);
    if (std::size_t tool = text.find(" T"); text.starts_with("TLCHG"))
      text = text.substr(tool + 1, 3) + text.substr(tool + 5, 2);
    if (own != own_words.end())
      for (auto [from, to] : own->second) replace_all(text, from, to);
    if (turns_inverted) {
      exchange(text, "G2 ", "G3 ");
      exchange(text, "G41", "G42");
    }
    const bool rapid_feed = text.find("F0 ") != std::string::npos || text.find("F4000 ") != std::string::npos;
    if (conversational && rapid_feed) replace_all(text, "G1 ", "G0 ");
    lines.push_back(text);
  }
  return lines;
}

// Whether a block has one of these codes, without their decimals.
bool names(const tcontrol_block& block, std::initializer_list<int> codes) {
  return std::ranges::any_of(block.words, [&](const tcontrol_word& word) {
    return word.letter == 'G' && std::ranges::find(codes, static_cast<int>(word.value)) != codes.end();
  });
}

// G71 alone means millimetres.
bool is_cycle(const tcontrol_block& block) {
  auto is_code = [](const tcontrol_word& word) {
    const int code = static_cast<int>(word.value);
    return word.letter == 'G' && (code == 33 || code == 37 || (code >= 70 && code < 90) || code > 200);
  };
  const bool has_values = std::ranges::any_of(block.words, [](const auto& word) { return word.letter != 'G'; });
  return has_values && std::ranges::any_of(block.words, is_code);
}

}  // namespace

std::string marked_blocks(int gears) {
  return "[Geral]\nTorno_01=A\n[A]\nTipo=" + std::to_string(gears) + R"(
Rotacoes=500,1200,3000
500=M141,500
1200=M142,1200
3000=M143,3000
fim_usinagem=M180
pre_posicionamento_1=M181
pre_posicionamento_N=M181
pos_posicionamento_1=M182
pos_posicionamento_N=M182
liga_contra_ponto=M183
desliga_contra_ponto=M184
tope=M185 Q%1F1.3% U%2F1.3% W%3F1.3%
posiciona_contra_ponto=M186 Q%1F1.3% U%2F1.3%
recua_contra_ponto=M187 Q%1F1.3% U%2F1.3%
)";
}

tlathe_control::tlathe_control(std::string_view machine, std::string_view program, bool x_is_diameter,
                               bool turns_inverted)
    : machine_(machine),
      x_factor_(x_is_diameter ? 0.5 : 1),
      starts_with_coolant_(machine == "post_lathe_04" || machine == "post_lathe_17") {
  plane = 18;
  place = {unknown, 0, unknown};
  absolute_centres = machine == "post_lathe_02";
  numbers_edges = program.find(";$PATH") != std::string::npos;
  std::vector<tcontrol_block> blocks;
  for (const std::string& line : usual_lines(machine, program, turns_inverted)) blocks.push_back(read_block(line));
  at_zero_ = machine == "post_lathe_02" && std::ranges::any_of(blocks, [](const auto& b) { return b.has('G', 99); });
  for (const tcontrol_block& block : blocks) {
    const tcontrol_word* x = block.find('X');
    front_tools_ |= x && x->value < 0;
  }
  for (const tcontrol_block& block : blocks) run(block);
}

// post_lathe_10 cuts its way to the first tool, and over another place it has no feed yet.
void tlathe_control::check_move(const tcontrol_move& move) const {
  if (machine_ != "post_lathe_10" || state_.tool != 0) tcnc_control::check_move(move);
}

double tlathe_control::length_of(const tcontrol_word& word) const {
  return word.value * (word.letter == 'X' || (word.letter == 'I' && absolute_centres) ? x_factor_ : 1);
}

bool tlathe_control::take_block(const tcontrol_block& block) {
  const bool names_place = block.find('X') || block.find('Z');
  if (is_cycle(block) || block.words.empty() || block.find('L')) take_cycle(block);
  if (is_cycle(block) || names(block, {4, 10, 59})) return true;
  if (names(block, {110})) {
    pole = place_in(block);
    return true;
  }
  if (names(block, {92}) && names_place) {
    if (!std::exchange(at_zero_, false)) refuse("a second G92 on the way");
    place = place_in(block);
    return true;
  }
  const double speed = state_.speed;
  for (const tcontrol_word& word : block.words)
    if (word.letter != 'H' || !names(block, {28})) take_word(word);
  take_operators_block(block);
  const bool is_limit = names(block, {50, 92});
  if (is_limit) state_.speed = speed;
  if (names(block, {43, 49})) has_length_ = names(block, {43});
  if (machine_ == "post_lathe_02" && names(block, {99})) {
    at_zero_ = true;
    place = {unknown, 0, unknown};
  }
  return is_limit || goes_to_zero(block);
}

void tlathe_control::take_cycle(const tcontrol_block& block) {
  if (block.text.empty()) return;
  std::string text;
  for (const tcontrol_word& word : block.words) text.append(1, word.letter).append(word.digits).append(" ");
  const double by_turn = state_.by_minute ? feed / state_.last_s : feed;
  cycles.push_back({block.words.empty() ? block.text : text, standing(), by_turn, state_});
}

// Those for the bar stop and the places of the tailstock tell their values.
void tlathe_control::take_operators_block(const tcontrol_block& block) {
  auto value = [&](char letter) { return block.find(letter) ? block.find(letter)->value : 0; };
  for (auto [code, kind] : {std::pair{185, 'B'}, {186, 'P'}, {187, 'Q'}})
    if (block.has('M', code))
      events.push_back({kind, standing(), state_.operation, {value('Q'), value('U'), value('W')}});
  // There the bar stop is a tool that stays where its block has brought it.
  if (starts_with_coolant_ && block.has('M', 185))
    place[2] = value('U'), place[0] = front_tools_ ? -value('W') : value('W');
}

taxes tlathe_control::place_in(const tcontrol_block& block) const {
  taxes named = place;
  for (const tcontrol_word& word : block.words)
    if (word.letter == 'X' || word.letter == 'Z') named[word.letter == 'X' ? 0 : 2] = length_of(word);
  return named;
}

// With G28, or with G53 to X0 and Z0. Only the machine knows where that is.
bool tlathe_control::goes_to_zero(const tcontrol_block& block) {
  const bool in_both = names(block, {53}) && block.has('X', 0) && block.has('Z', 0);
  if (!in_both && !names(block, {28})) return false;
  if (names(block, {40})) side = 40;
  motion = 0;
  if (in_both || block.find('U')) place[0] = unknown;
  if (in_both || block.find('W')) place[2] = unknown;
  return true;
}

void tlathe_control::take_word(const tcontrol_word& word) {
  const int code = static_cast<int>(word.value);
  switch (word.letter) {
    case 'G':
      if (code == 96 || code == 97) state_.constant_speed = code == 96;
      if (code == 94 || code == 95) state_.by_minute = code == 94;
      return;
    case 'M':
      return take_function(code);
    case 'T':
      return take_tool(word);
    case 'D':
    case 'H':
      state_.offset = code;
      return;
    case 'S':
      state_.last_s = word.value;
      [[fallthrough]];
    case 'V':
      state_.speed = word.value;
      return;
    default:
      return;
  }
}

void tlathe_control::take_function(int code) {
  switch (code) {
    case 0:
      happened('M');
      [[fallthrough]];
    case 1:
      state_.coolant = false;
      [[fallthrough]];
    case 5:
    case 30:
      state_.spindle = 0;
      return;
    case 3:
    case 4:
      state_.spindle = code;
      state_.is_driven = false;
      return;
    case 13:
    case 14:
      state_.spindle = code - 10;
      state_.is_driven = !starts_with_coolant_;
      if (state_.is_driven) return;
      [[fallthrough]];
    case 7:
    case 8:
    case 9:
    case 51:
      state_.coolant = code != 9;
      return;
    case 29:
    case 58:
    case 59:
      state_.constant_speed = code == 58;
      return;
    case 180:
      ++state_.operation;
      has_marks = true;
      return;
    case 181:
    case 182:
      state_.returning = code == 181;
      return;
    case 183:
    case 184:
      state_.tailstock = code == 183;
      return happened('C');
    default:
      return;
  }
}

// T0304, T03.04, T030403, or T3 and a word for the offset.
void tlathe_control::take_tool(const tcontrol_word& word) {
  const std::string& digits = word.digits;
  auto number = [&](std::size_t start, std::size_t count) { return std::stoi(digits.substr(start, count)); };
  const int last_tool = state_.tool;
  if (word.value == 0 || machine_ == "post_lathe_16") {
    state_.offset = static_cast<int>(word.value);
    return;
  }
  if (std::size_t point = digits.find('.'); point != std::string::npos) {
    state_.tool = number(0, point);
    state_.offset = number(point + 1, 2);
  } else if (digits.size() < 4) {
    state_.tool = state_.offset = number(0, 2);
  } else {
    state_.tool = number(0, 2);
    state_.offset = number(2, 2);
  }
  if (state_.tool != last_tool) happened('T');
}

void tlathe_control::happened(char kind) { events.push_back({kind, standing(), state_.operation}); }

void tlathe_control::add_move(const tcontrol_move& move) {
  if (at_zero_ && !state_.returning) refuse("a way on a false zero");
  has_rapids |= move.motion == 0;
  const bool names_zero = move.text.find("G53") != std::string::npos;
  const tlathe_step step{move, state_, at_zero_ || names_zero};
  if (!(point_distance(step.start(), step.end()) < rounded)) steps.push_back(step);
  if (!has_length_ && !names_zero) refuse("a way without the tool's length");
  if (!names_zero) return;
  for (char letter : {'X', 'Z'})
    if (move.text.find(letter) != std::string::npos) place[letter == 'X' ? 0 : 2] = unknown;
}

}  // namespace kv
