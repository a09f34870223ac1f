#pragma once
#include <string>
#include <string_view>

namespace kv {

// A comment as the name of a program file: without blanks, and with "_" for all but letters and digits.
std::string as_program_name(std::string_view comment);

}  // namespace kv
