#pragma once
// Texts in files that were written on a machine with another code page.
#include <string>
#include <string_view>

namespace kv {

// The text in Windows-1252, "?" for what that lacks. A page is named by its number, such as 850 or 1250; the text of
// one that is not known stays as it is.
std::string from_code_page(int page, std::string_view text);

}  // namespace kv
