#include "devtools/drive/words.hpp"

#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "platform/base/codepage.hpp"

namespace kv {

std::vector<std::string> split_words(std::string_view line, char separator) {
  std::vector<std::string> words(1);
  bool in_quotes = false;
  for (std::size_t at = 0; at < line.size(); ++at) {
    if (line[at] == separator && !in_quotes) {
      words.emplace_back();
      continue;
    }
    if (line[at] == '"') in_quotes = !in_quotes;
    else if (line[at] == '\\' && in_quotes && at + 1 < line.size()) words.back() += line[at++];
    words.back() += line[at];
  }
  if (in_quotes) throw tstep_error("a text has no end");
  std::erase(words, "");
  return words;
}

std::string unquoted(std::string_view word) {
  if (word.size() < 2 || word.front() != '"' || word.back() != '"') return std::string(word);
  std::string text;
  for (std::size_t at = 1; at + 1 < word.size(); ++at) {
    if (word[at] != '\\') text += word[at];
    else if (word[++at] == 'n') text += "\r\n";
    else text += word[at];
  }
  return text;
}

std::string quoted_text(std::string_view text) {
  std::string word = "\"";
  for (char letter : to_utf8(text)) {
    if (letter == '"' || letter == '\\') word += '\\';
    if (letter == '\n') word += "\\n";
    else if (letter != '\r') word += letter;
  }
  return word + '"';
}

int whole_of(std::string_view word) {
  if (const auto number = text_to_int(word)) return *number;
  throw tstep_error(std::string(word) + " is no whole number");
}

double real_of(std::string_view word) {
  if (const auto number = read_real(word)) return *number;
  throw tstep_error(std::string(word) + " is no number");
}

std::string reals(std::initializer_list<double> values) {
  std::string text;
  for (double value : values) text.append(" ").append(real_to_str(value, 4));
  return text;
}

}  // namespace kv
