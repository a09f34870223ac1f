#pragma once
// Lettering that is milled: the strokes of a text as a machining.
#include "drawing/document/document.hpp"
#include "drawing/text/text_font.hpp"

#include <string>

namespace kv {

struct tengraving {
  std::string name, text;
  ttext_place place;
  double top = 0, bottom = 0;
  bool construction = false;  // only draw the strokes among the construction elements
  tparameters parameters;     // of the milling; its pass depth becomes one that fits
};

// 0, 327 when the top is not above the bottom, 8 without memory, or 313 for a character that the font lacks; strokes
// drawn before that stay, a milling does not.
int create_engraving_text(tdocument& document, const ttext_font& font, const tengraving& engraving);

}  // namespace kv
