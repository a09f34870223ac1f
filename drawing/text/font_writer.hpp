#pragma once
// Makes stroke fonts from the outline fonts of the machine.
#include "drawing/text/outline_font.hpp"
#include "drawing/text/text_font.hpp"

#include <functional>
#include <string>
#include <string_view>

namespace kv {

// A letter as the segments and arcs around it.
tglyph outlined_glyph(const tglyph_outline& outline);

// A font file with a letter for each character from 32 on. Its bearings are not asked for.
std::string font_file_text(const std::function<tglyph(char32_t)>& glyph_of);

// Makes the font file of an installed face, with a weight such as 400 (regular) or 700 (bold), and tells the new font's
// name: "Arial I N" for a bold italic one. 0, or why there is no new file; an old one of this name then stays.
int import_windows_font(std::string_view face, int weight, bool italic, std::string& name);

}  // namespace kv
