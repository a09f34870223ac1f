#pragma once
// Fonts for tests.
#include "drawing/text/text_font.hpp"
#include "tests/support/scratch.hpp"

#include <string_view>

namespace kv {

// I: a stroke. O: a square with an arc for its right side, and a dot inside. Ø as wide as I.
inline constexpr std::string_view plain_font =
    "#32 0.5\r\n\r\n"
    "#73 0.4\r\nM 0.1 0\r\nL 0.1 1\r\n\r\n"
    "#79 1.2\r\nM 0.1 0\r\nL 0.5 0\r\nA 0.5 1 0.5 1\r\nL 0.1 1\r\nL 0.1 0\r\nM 0.3 0.5\r\nL 0.4 0.5\r\n\r\n"
    "#216 0.4\r\nM 0.1 0\r\nL 0.1 1\r\n\r\n";

struct tloaded {
  int error = 0, line = 0;
};
inline tloaded load(ttext_font& font, std::string_view text) {
  const tscratch scratch;
  tloaded loaded;
  loaded.error = font.load_text_font(scratch.file("f.pft", text), loaded.line);
  return loaded;
}

inline ttext_font font_of(std::string_view text) {
  ttext_font font;
  EXPECT_EQ(load(font, text).error, 0);
  return font;
}

}  // namespace kv
