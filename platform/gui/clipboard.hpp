#pragma once
// The clipboard that all programs of the desktop share. Lines end with CR LF.
#include "platform/base/bitmap.hpp"

#include <string>
#include <string_view>

namespace kv {

// Returns a message number, 0 = success.
int copy_to_clipboard(std::string_view text);
std::string clipboard_text();  // with a minus for each dash, unless our programs have copied it
int copy_to_clipboard(const tbitmap& picture);

}  // namespace kv
