#pragma once
// Makes stroke fonts from outline fonts: each character becomes the segments and arcs around it.
#include "drawing/text/outline_font.hpp"
#include "platform/base/path.hpp"

#include <string>
#include <string_view>

namespace kv {

// The whole font file. What the font lacks comes from the second one, if that has it.
std::string stroke_font_text(const toutline_font& font, const toutline_font* second = nullptr);

// Makes the font file of an installed face, with a weight such as 400 (regular) or 700 (bold), and tells the new font's
// name: "Arial I N" for a bold italic one. 0, or why there is no new file; an old one of this name then stays.
int import_windows_font(std::string_view face, int weight, bool italic, std::string& name);

}  // namespace kv
