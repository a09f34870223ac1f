#pragma once
// What a block of address letters with numbers says, such as "G1X10.Y-5." without blanks.
#include "exchange/cnc/cnc_moves.hpp"

#include <optional>
#include <string>
#include <string_view>

namespace kv {

bool is_cnc_letter(char c);
bool is_cnc_digit(char c);  // or a sign or point

// The number at the front of the text, in millimetres by the format.
std::optional<double> cnc_coordinate(std::string_view text, const tcnc_format& format);

// Drops comments in brackets and texts in quotes. An open bracket reaches to the end.
std::string without_cnc_texts(std::string_view words);

// Small letters are increments. The running motion tells what a feed of the keyword language belongs to.
tcnc_block read_iso_words(std::string_view words, const tcnc_format& format, tcnc_motion running);

// Nothing but letters that have their numbers.
bool are_iso_words(std::string_view text);

}  // namespace kv
