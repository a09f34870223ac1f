#include "devtools/jobs/loop_interpreter.hpp"

#include "devtools/jobs/loop_dialects.hpp"

#include <algorithm>
#include <map>
#include <optional>
#include <ostream>
#include <stdexcept>
#include <string>

namespace kv {
namespace {

bool is_digit(char c) { return c >= '0' && c <= '9'; }
bool is_letter(char c) { return c >= 'A' && c <= 'Z'; }

class tinterpreter {
 public:
  explicit tinterpreter(std::string_view program) : lines_(plain_blocks(program)) {}

  std::vector<tstep> run() {
    constexpr int most_blocks = 1'000'000;
    std::size_t line = 0;
    for (int blocks = 0; line < lines_.size(); ++blocks) {
      if (blocks == most_blocks) fail("it never ends");
      rest_ = lines_[line++];
      if (take("N")) take_number();
      skip_blanks();
      if (!take("IF ")) run_block();
      else if (auto target = jump(line)) line = *target;
    }
    return std::move(steps_);
  }

 private:
  [[noreturn]] void fail(const std::string& why) const { throw std::runtime_error(why + ": " + std::string(rest_)); }

  bool take(std::string_view text) {
    bool there = rest_.starts_with(text);
    if (there) rest_.remove_prefix(text.size());
    return there;
  }
  void skip_blanks() { rest_.remove_prefix(std::min(rest_.find_first_not_of(' '), rest_.size())); }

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
    if (take("#")) {
      auto variable = variables_.find(take_number());
      if (variable == variables_.end()) fail("a variable has no value");
      return variable->second;
    }
    if (rest_.empty() || !(is_digit(rest_[0]) || rest_[0] == '.')) fail("a number is missing");
    return take_number();
  }
  std::int64_t sum() {
    std::int64_t value = term();
    while (rest_.starts_with('+') || rest_.starts_with('-')) value += term();
    return value;
  }

  // To the nearest block of that number before the line.
  std::optional<std::size_t> jump(std::size_t line) {
    take("[");
    std::int64_t left = sum();
    skip_blanks();
    bool less = take("<");
    if (!less && !take(">")) fail("no comparison");
    skip_blanks();
    std::int64_t right = sum();
    std::size_t word = rest_.rfind("GOTO ");
    if (word == std::string_view::npos) fail("no jump");
    rest_.remove_prefix(word + 5);
    if (std::size_t mark = rest_.rfind('N'); mark != std::string_view::npos) rest_.remove_prefix(mark + 1);
    std::string label = "N" + std::string(rest_.substr(0, rest_.find_first_not_of("0123456789"))) + " ";
    while (line-- > 0)
      if ((lines_[line] + " ").starts_with(label))
        return (less ? left < right : left > right) ? std::optional(line) : std::nullopt;
    fail("no such block");
  }

  void run_block() {
    tstep last = steps_.empty() ? tstep{} : steps_.back(), step = last;
    for (; !rest_.empty(); skip_blanks()) {
      if (take("#")) assign();
      else run_word(step);
    }
    step.rapid = last.rapid = rapid_;
    if (!(step == last)) steps_.push_back(step);
  }

  void assign() {
    std::int64_t variable = take_number();
    if (!take("=")) fail("no assignment");
    variables_[variable] = sum();
  }

  void run_word(tstep& step) {
    constexpr std::int64_t one = 10000;
    char letter = rest_[0];
    if (!is_letter(letter)) fail("no word");
    rest_.remove_prefix(1);
    take("=");
    std::int64_t value = sum();
    if (letter == 'G' && value <= 3 * one) rapid_ = value == 0;
    if (letter == 'G' && (value == 90 * one || value == 91 * one)) incremental_ = value == 91 * one;
    std::int64_t* axis = letter == 'X' ? &step.x : letter == 'Y' ? &step.y : letter == 'Z' ? &step.z : nullptr;
    if (axis) *axis = incremental_ ? *axis + value : value;
  }

  const std::vector<std::string> lines_;
  std::string_view rest_;
  std::map<std::int64_t, std::int64_t> variables_;
  std::vector<tstep> steps_;
  bool rapid_ = true, incremental_ = false;
};

}  // namespace

void PrintTo(const tstep& step, std::ostream* out) {
  *out << (step.rapid ? "G0 " : "G1 ") << step.x << "," << step.y << "," << step.z;
}

std::vector<tstep> run_loops(std::string_view program) { return tinterpreter(program).run(); }

}  // namespace kv
