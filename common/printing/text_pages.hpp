#pragma once
// Lines of text on sheets of paper.
#include "platform/gui/printing.hpp"

#include <functional>
#include <span>
#include <string_view>
#include <vector>

namespace kv {

// Millimetres.
struct ttext_layout {
  tfont font;                // but for its height
  double letter_height = 4;  // of lines that fit on the sheet
  double left = 12.7, right = 6, top = 0;

  double line_height() const;
  int lines_within(double height) const;  // at least 1
  // Takes the edges but for the left one; answers how many lines the sheet has.
  int fit_to(const tprinter_setup&, const tpaper_edges&);
};

// How far text stays from an edge with so much white, in tenths. A PDF file has none, and may be printed later.
double text_edge(int white);

using ttext_page = std::vector<std::string_view>;

// A sheet for each page. The letters of all become smaller for lines that are too wide, down to 2.95 mm; a line that is
// still wider ends at the edge. A message number; `progress` is told the lines so far.
int print_text_pages(tprint_job&, std::string_view title, const ttext_layout&, std::span<const ttext_page> pages,
                     const std::function<void(int)>& progress = {});

}  // namespace kv
