#pragma once
// What an operator has typed, as part of a program's line.
#include <string>
#include <string_view>

namespace kv {

// A comment as the name of a program file: without blanks, and with "_" for all but letters and digits.
std::string as_program_name(std::string_view comment);

// With blanks for what could end its line.
std::string line_safe(std::string_view text);
// As a comment, also for "%", which ends the program for some controls.
std::string comment_safe(std::string_view text);
// In round brackets, which it mustn't close: it has "<" and ">" for its own.
std::string bracket_safe(std::string_view text);

}  // namespace kv
