#include "post/mill/tests/control/named_words.hpp"

#include <algorithm>
#include <charconv>
#include <optional>

namespace kv {
namespace {

bool is_letter(char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '_' || c == '#'; }
bool is_digit(char c) { return c >= '0' && c <= '9'; }

class tword_reader {
 public:
  tword_reader(std::string_view line, twords& words) : rest_(line), words_(words) {}

  void read() {
    if (std::size_t list = rest_.find("CYCLE8"); list != rest_.npos) return read_list(rest_.substr(list));
    while (!rest_.empty())
      if (is_letter(rest_[0])) read_word();
      else rest_.remove_prefix(1);
  }

 private:
  void read_word() {
    std::string name = take([](char c) { return is_letter(c); });
    if (rest_.starts_with(". ")) name += ".", rest_.remove_prefix(1);
    const std::string_view value = rest_;
    const std::string digits = take(is_digit);
    const std::size_t blanks = std::min(rest_.find_first_not_of(" ="), rest_.size());
    if (!digits.empty() && blanks > 0 && number_at(rest_.substr(blanks))) name += digits;
    else rest_ = value;
    rest_.remove_prefix(std::min(rest_.find_first_not_of(" ="), rest_.size()));
    if (const std::optional<double> number = take_number()) words_.try_emplace(name, *number);
  }
  // "CYCLE81(10,0,2,-9)"
  void read_list(std::string_view list) {
    int count = 0;
    for (std::string_view value : parts_of(list.substr(list.find('(') + 1), ',')) {
      rest_ = value;
      ++count;
      if (const std::optional<double> number = take_number()) words_["a" + std::to_string(count)] = *number;
    }
    rest_ = {};
  }

  template <class Belongs>
  std::string take(Belongs belongs) {
    std::string text;
    for (; !rest_.empty() && belongs(rest_[0]); rest_.remove_prefix(1)) text += rest_[0];
    return text;
  }
  static bool number_at(std::string_view text) {
    if (!text.empty() && (text[0] == '-' || text[0] == '+')) text.remove_prefix(1);
    return !text.empty() && (is_digit(text[0]) || text[0] == '.');
  }
  std::optional<double> take_number() {
    if (!number_at(rest_)) return {};
    if (rest_[0] == '+') rest_.remove_prefix(1);
    std::string text = take([](char c) { return is_digit(c) || c == '.' || c == '-'; });
    // A decimal comma.
    if (rest_.size() > 1 && rest_[0] == ',' && is_digit(rest_[1]) && rest_.find(')') == rest_.npos) {
      rest_.remove_prefix(1);
      text += "." + take(is_digit);
    }
    double value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
  }

  std::string_view rest_;
  twords& words_;
};

}  // namespace

std::vector<std::string_view> parts_of(std::string_view text, char separator) {
  std::vector<std::string_view> parts;
  while (!text.empty()) {
    parts.push_back(text.substr(0, text.find(separator)));
    text.remove_prefix(std::min(parts.back().size() + 1, text.size()));
  }
  return parts;
}

twords words_of(std::string_view block) {
  twords words;
  tword_reader(block, words).read();
  return words;
}

}  // namespace kv
