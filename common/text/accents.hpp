#pragma once
// Machine controls know no accents.
#include <string>
#include <string_view>

namespace kv {

std::string comment_strip_accents(std::string_view text);

}  // namespace kv
