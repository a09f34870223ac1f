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
  tinterpreter(std::string_view program, const std::function<void(const trun_block&)>& take_block)
      : lines_(plain_blocks(program)), take_block_(take_block) {}

  void run() {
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

  // The nearest one before the line, else the first one behind it.
  std::size_t numbered(const std::string& number, std::size_t line) const {
    auto has_number = [&](const std::string& block) { return (block + " ").starts_with(number); };
    for (std::size_t before = line; before-- > 0;)
      if (has_number(lines_[before])) return before;
    while (line < lines_.size() && !has_number(lines_[line])) ++line;
    if (line == lines_.size()) fail("no such block");
    return line;
  }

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
    line = numbered("N" + std::string(rest_.substr(0, rest_.find_first_not_of("0123456789"))) + " ", line);
    return (less ? left < right : left > right) ? std::optional(line) : std::nullopt;
  }

  void run_block() {
    trun_block block{.text = rest_};
    try {
      for (; !rest_.empty(); skip_blanks()) {
        if (take("#")) assign();
        else block.words.push_back(take_word());
      }
    } catch (const std::runtime_error& error) {
      block.fault = error.what();
    }
    take_block_(block);
  }

  void assign() {
    std::int64_t variable = take_number();
    if (!take("=")) fail("no assignment");
    variables_[variable] = sum();
  }

  trun_block::tword take_word() {
    char letter = rest_[0];
    if (!is_letter(letter)) fail("no word");
    rest_.remove_prefix(1);
    take("=");
    return {letter, sum()};
  }

  const std::vector<std::string> lines_;
  std::string_view rest_;
  std::map<std::int64_t, std::int64_t> variables_;
  const std::function<void(const trun_block&)>& take_block_;
};

// Where the tool goes, by the words that tell it.
struct tstepper {
  std::vector<tstep> steps;
  bool rapid = true, incremental = false;

  void take_block(const trun_block& block) {
    if (!block.fault.empty()) throw std::runtime_error(block.fault);
    tstep last = steps.empty() ? tstep{} : steps.back(), step = last;
    for (const trun_block::tword& word : block.words) take_word(word, step);
    step.rapid = last.rapid = rapid;
    if (!(step == last)) steps.push_back(step);
  }
  void take_word(const trun_block::tword& word, tstep& step) {
    constexpr std::int64_t one = 10000;
    if (word.letter == 'G' && word.value <= 3 * one) rapid = word.value == 0;
    if (word.letter == 'G' && (word.value == 90 * one || word.value == 91 * one)) incremental = word.value == 91 * one;
    std::int64_t* axis = word.letter == 'X'   ? &step.x
                         : word.letter == 'Y' ? &step.y
                         : word.letter == 'Z' ? &step.z
                                              : nullptr;
    if (axis) *axis = incremental ? *axis + word.value : word.value;
  }
};

}  // namespace

void PrintTo(const tstep& step, std::ostream* out) {
  *out << (step.rapid ? "G0 " : "G1 ") << step.x << "," << step.y << "," << step.z;
}

void run_program(std::string_view program, const std::function<void(const trun_block&)>& take) {
  tinterpreter(program, take).run();
}

std::vector<tstep> run_loops(std::string_view program) {
  tstepper stepper;
  run_program(program, [&](const trun_block& block) { stepper.take_block(block); });
  return std::move(stepper.steps);
}

}  // namespace kv
