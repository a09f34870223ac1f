#pragma once
// The words of a script and of its output, which are UTF-8; the program's texts are Windows-1252.
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// A step that can't be done.
struct tstep_error : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// At every separator outside quotes. The quotes stay; empty parts don't.
std::vector<std::string> split_words(std::string_view line, char separator = ' ');
// Without its quotes, and with what "\" stands for.
std::string unquoted(std::string_view word);
std::string quoted_text(std::string_view text);

int whole_of(std::string_view word);
double real_of(std::string_view word);
// With 4 decimals, each after a blank.
std::string reals(std::initializer_list<double> values);

}  // namespace kv
