#pragma once
// Values in the program blocks that an operator writes himself.
#include <span>
#include <string>
#include <string_view>

namespace kv {

// Puts the values into a text. %1% stands for the first value as a whole number, %1I4% for one of at least 4 digits,
// %1F3.2% for 005.5, %1F3,2% for a number that loses its point, %1F3.20% for one that keeps its zeros. {2*3} and
// {2*3,F3.2} stand for what an expression gives. A value that doesn't exist is 0; what isn't written like this stays as
// it is.
std::string fill_block_fields(std::string_view text, std::span<const float> values);

}  // namespace kv
