// make_font FILE.pft FACE [pen]: writes a stroke font from an installed outline font, with the outlines of its letters
// or, for a font that looks drawn with a pen, with the way of the pen.
#include "common/geometry/elements.hpp"
#include "devtools/make_font/centre_lines.hpp"
#include "drawing/text/font_writer.hpp"
#include "platform/files/files.hpp"

#include <algorithm>
#include <iostream>
#include <iterator>
#include <string_view>

namespace kv {
namespace {

tglyph_outline scaled(tglyph_outline letter, double size, double rise) {
  letter.advance *= size;
  for (tcontour& contour : letter.contours)
    for (toutline_part& part : contour)
      for (tpoint& point : part.curve) point = size * point + tpoint{0, rise};
  return letter;
}

// What stands for a sign that a font lacks.
struct tsubstitute {
  char32_t sign, letter;
  double size = 1, rise = 0;
};
constexpr tsubstitute substitutes[] = {{U'ª', U'a', 0.6, 0.6}, {U'º', U'o', 0.6, 0.6}, {U'“', U'"'}, {U'”', U'"'},
                                       {U'„', U'"', 1, -0.9},  {U'‘', U'\''},          {U'‚', U','}, {U'\u00AD', U'-'}};

tglyph_outline outline_of(const toutline_font& font, char32_t character) {
  const auto found = std::ranges::find(substitutes, character, &tsubstitute::sign);
  if (font.has(character) || found == std::end(substitutes)) return font.outline(character);
  return scaled(font.outline(found->letter), found->size, found->rise);
}

// Letters without the thickness of the pen, as high again as they were with it.
std::string pen_font_text(const toutline_font& font) {
  tbox capital;
  for (const telement& stroke : centre_lines(font.outline(U'H').contours))
    extend_bounding_box(capital, element_bounds(stroke));
  const double size = 1 / (capital.ymax - capital.ymin);
  return font_file_text([&](char32_t character) {
    const tglyph_outline outline = scaled(outline_of(font, character), size, -size * capital.ymin);
    return tglyph{.strokes = centre_lines(outline.contours), .advance = outline.advance};
  });
}

std::string outline_font_text(const toutline_font& font) {
  return font_file_text([&](char32_t character) { return outlined_glyph(outline_of(font, character)); });
}

int make_font(const tpath& file, std::string_view face, bool pen) {
  const auto font = toutline_font::installed(face);
  if (!font) {
    std::cerr << "There is no font \"" << face << "\" on this machine.\n";
    return 1;
  }
  const int failed = replace_whole_file(file, pen ? pen_font_text(*font) : outline_font_text(*font));
  if (failed) std::cerr << file.native() << " can't be written: result " << failed << "\n";
  return failed ? 1 : 0;
}

}  // namespace
}  // namespace kv

int main(int count, char** words) {
  const bool pen = count == 4 && std::string_view(words[3]) == "pen";
  if (count == 3 || pen) return kv::make_font(kv::tpath(words[1]), words[2], pen);
  std::cerr << "make_font FILE.pft FACE [pen]\n";
  return 2;
}
