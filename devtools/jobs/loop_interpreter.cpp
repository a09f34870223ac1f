#include "devtools/jobs/loop_interpreter.hpp"

#include <algorithm>
#include <cctype>
#include <map>
#include <optional>
#include <ostream>
#include <stdexcept>
#include <string>

namespace kv {
namespace {

bool is_digit(char c) { return c >= '0' && c <= '9'; }
bool is_letter(char c) { return c >= 'A' && c <= 'Z'; }

std::string replaced(std::string text, std::string_view from, std::string_view to) {
  for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
    text.replace(at, from.size(), to);
  return text;
}

// "12 L X5 R0 F MAX" becomes "G0 X5", "13 LBL2" becomes "N2"; what neither moves nor counts becomes nothing.
std::string from_plain_language(std::string_view block) {
  std::string text(block.substr(std::min(block.find(' ') + 1, block.size())));
  if (text.starts_with("LBL")) return replaced(text, "LBL", "N");
  if (text.starts_with("FN11:")) return replaced(replaced(text, "FN11:IF ", "IF ["), " GOTO LBL", "] GOTO ");
  if (text.starts_with("FN")) return text.substr(text.find(':') + 1);
  if (!text.starts_with("L ") && !text.starts_with("Z")) return {};
  std::string move = text.find("F MAX") != std::string::npos ? "G0 " : "G1 ";
  for (std::string_view word : {"R0 ", "RL ", "RR ", "F MAX ", "L "}) text = replaced(text, word, "");
  move += text;
  while (move.ends_with(' ')) move.pop_back();
  return move;
}

class tinterpreter {
 public:
  explicit tinterpreter(std::string_view program) {
    bool plain_language = program.starts_with("0 BEGIN PGM");
    for (std::string_view rest = program; !rest.empty();) {
      std::string_view line = rest.substr(0, rest.find("\r\n"));
      rest.remove_prefix(std::min(line.size() + 2, rest.size()));
      lines_.push_back(plain_language ? from_plain_language(line) : without_comment(line));
      if (lines_.back().starts_with('N')) labels_[number_behind(lines_.back(), 1)] = lines_.size() - 1;
    }
  }

  std::vector<tstep> run() {
    constexpr int most_blocks = 1'000'000;
    std::size_t line = 0;
    for (int blocks = 0; line < lines_.size(); ++blocks) {
      if (blocks == most_blocks) fail("it never ends");
      rest_ = lines_[line++];
      if (rest_.starts_with('%') || rest_.starts_with('O')) continue;
      if (rest_.starts_with('N')) skip_word();
      if (rest_.starts_with("IF ")) {
        if (auto target = jump()) line = *target;
      } else if (!assign()) {
        move();
      }
    }
    return std::move(steps_);
  }

 private:
  static std::string without_comment(std::string_view line) {
    std::string text(line);
    std::size_t open = text.find("( ");
    if (open != std::string::npos) text.erase(open);
    return text;
  }
  static int number_behind(std::string_view text, std::size_t at) {
    int number = 0;
    for (; at < text.size() && is_digit(text[at]); ++at) number = number * 10 + (text[at] - '0');
    return number;
  }
  [[noreturn]] void fail(const std::string& why) const { throw std::runtime_error(why + ": " + std::string(rest_)); }

  bool take(std::string_view text) {
    bool there = rest_.starts_with(text);
    if (there) rest_.remove_prefix(text.size());
    return there;
  }
  void skip_word() {
    rest_.remove_prefix(std::min(rest_.find(' '), rest_.size()));
    while (take(" "))
      ;
  }

  // "#12" or "AA3".
  std::string take_variable() {
    std::size_t name = rest_.starts_with('#') ? 1 : rest_.starts_with("AA") ? 2 : rest_.starts_with('Q') ? 1 : 0;
    if (name == 0) return {};
    std::size_t end = name;
    while (end < rest_.size() && is_digit(rest_[end])) ++end;
    std::string variable(rest_.substr(0, end));
    rest_.remove_prefix(end);
    return variable;
  }

  std::int64_t take_number() {
    std::int64_t value = 0, decimals = -1;
    for (; !rest_.empty() && (is_digit(rest_[0]) || rest_[0] == '.'); rest_.remove_prefix(1)) {
      if (rest_[0] == '.') decimals = 0;
      else value = value * 10 + (rest_[0] - '0'), decimals += decimals >= 0;
    }
    for (decimals = std::max<std::int64_t>(decimals, 0); decimals < 4; ++decimals) value *= 10;
    return value;
  }

  std::int64_t term() {
    if (take("-")) return -term();
    if (take("+")) return term();
    if (take("[")) {
      std::int64_t value = sum();
      if (!take("]")) fail("a bracket stays open");
      return value;
    }
    if (std::string variable = take_variable(); !variable.empty()) return variables_.at(variable);
    if (rest_.empty() || !(is_digit(rest_[0]) || rest_[0] == '.')) fail("a number is missing");
    return take_number();
  }
  std::int64_t sum() {
    std::int64_t value = term();
    while (rest_.starts_with('+') || rest_.starts_with('-')) value += term();
    return value;
  }

  std::optional<std::size_t> jump() {
    take("IF [");
    std::int64_t left = sum();
    if (!take(" GT ")) fail("no comparison");
    std::int64_t right = sum();
    if (!take("] GOTO ") && !take("] N")) fail("no jump");
    auto label = labels_.find(number_behind(rest_, 0));
    if (label == labels_.end()) fail("no such block");
    if (left > right) return label->second;
    return std::nullopt;
  }

  bool assign() {
    std::string_view before = rest_;
    std::string variable = take_variable();
    if (variable.empty() || !take("=")) return rest_ = before, false;
    variables_[variable] = sum();
    return true;
  }

  void move() {
    tstep step = steps_.empty() ? tstep{.rapid = rapid_} : steps_.back();
    while (!rest_.empty()) {
      char letter = rest_[0];
      if (!is_letter(letter)) fail("no word");
      rest_.remove_prefix(1);
      take("=");
      std::int64_t value = sum();
      while (take(" "))
        ;
      if (letter == 'G' && value <= 30000) rapid_ = value == 0;
      if (letter == 'X') step.x = value;
      if (letter == 'Y') step.y = value;
      if (letter == 'Z') step.z = value;
    }
    step.rapid = rapid_;
    tstep last = steps_.empty() ? tstep{} : steps_.back();
    last.rapid = step.rapid;
    if (!(step == last)) steps_.push_back(step);
  }

  std::vector<std::string> lines_;
  std::map<int, std::size_t> labels_;
  std::string_view rest_;
  std::map<std::string, std::int64_t> variables_;
  std::vector<tstep> steps_;
  bool rapid_ = true;
};

}  // namespace

void PrintTo(const tstep& step, std::ostream* out) {
  *out << (step.rapid ? "G0 " : "G1 ") << step.x << "," << step.y << "," << step.z;
}

std::vector<tstep> run_loops(std::string_view program) { return tinterpreter(program).run(); }

}  // namespace kv
