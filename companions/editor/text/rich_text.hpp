#pragma once
// RTF files, as far as their text goes.
#include <string>
#include <string_view>

namespace kv {

std::string to_rich_text(std::string_view text, std::string_view face, int points);
// What doesn't begin as RTF is taken as it is.
std::string from_rich_text(std::string_view file);

}  // namespace kv
