#include "common/printing/text_pages.hpp"

#include <algorithm>
#include <cmath>
#include <string>

namespace kv {
namespace {

int nearest(double value) { return static_cast<int>(std::lround(value)); }

// A printer has no signs for control characters.
std::string printable(std::string_view line) {
  constexpr std::size_t tab = 8;
  std::string text;
  for (const char c : line)
    if (c == '\t') text.append(tab - text.size() % tab, ' ');
    else text += static_cast<unsigned char>(c) < ' ' ? ' ' : c;
  return text;
}

double widest_letter(const tcanvas& canvas) {
  constexpr int many = 100;  // widths are whole pixels
  int width = 0;
  for (int letter = ' '; letter < 256; ++letter)
    width = std::max(width, canvas.text_size(std::string(many, static_cast<char>(letter))).width);
  return 1.0 * width / many;
}

// Or `least`, when no line is wider. Blanks behind a line need no paper.
double widest_line(const tcanvas& canvas, std::span<const ttext_page> pages, double least) {
  const double letter = widest_letter(canvas);  // so most lines needn't be measured
  double widest = least;
  for (const ttext_page& page : pages)
    for (const std::string_view line : page) {
      const std::string text = printable(line.substr(0, line.find_last_not_of(" \t") + 1));
      if (letter * static_cast<double>(text.size()) > widest)
        widest = std::max<double>(widest, canvas.text_size(text).width);
    }
  return widest;
}

void choose_font(tcanvas& canvas, double pixels_per_mm, const ttext_layout& layout, std::span<const ttext_page> pages) {
  constexpr double smallest = 2.95;  // the tool table of a report fits on A4, also with a margin to bind it
  tfont font = layout.font;
  const int height = nearest(layout.letter_height * pixels_per_mm);
  font.height = -height;
  canvas.set_font(font);
  const double room = std::max(canvas.size().width - (layout.left + layout.right) * pixels_per_mm, 0.0);
  const double widest = widest_line(canvas, pages, room);
  if (widest <= room) return;
  const int least = nearest(std::min(smallest, layout.letter_height) * pixels_per_mm);
  font.height = -std::max(least, static_cast<int>(height * room / widest));
  canvas.set_font(font);
}

}  // namespace

double ttext_layout::line_height() const {
  constexpr int large = 1000;
  tbitmap dot{1, 1, {0}};
  const auto canvas = make_canvas(dot);
  tfont measured = font;
  measured.height = -large;
  canvas->set_font(measured);
  return letter_height * canvas->text_size("W").height / large;
}

int ttext_layout::lines_within(double height) const { return std::max(1, static_cast<int>(height / line_height())); }

int ttext_layout::fit_to(const tprinter_setup& setup, const tpaper_edges& edges) {
  top = text_edge(edges.top);
  right = text_edge(edges.right);
  return lines_within((setup.landscape ? setup.paper.width : setup.paper.height) / 10.0 - top -
                      text_edge(edges.bottom));
}

double text_edge(int white) {
  constexpr double least = 6;
  return std::max(white / 10.0, least);
}

int print_text_pages(tprint_job& job, std::string_view title, const ttext_layout& layout,
                     std::span<const ttext_page> pages, const std::function<void(int)>& progress) {
  if (const int code = job.start(title); code <= 0) return print_error(std::min(code, -1));
  const double scale = job.pixels_per_mm(), line_height = layout.line_height();
  choose_font(job.canvas(), scale, layout, pages);
  int lines = 0;
  for (const ttext_page& page : pages) {
    if (&page != pages.data())
      if (const int code = job.new_sheet(); code <= 0) return print_error(code);
    double y = layout.top;
    for (const std::string_view line : page) {
      job.canvas().text({nearest(layout.left * scale), nearest(y * scale)}, printable(line), 0);
      y += line_height;
    }
    lines += static_cast<int>(page.size());
    if (progress) progress(lines);
  }
  return print_error(job.finish());
}

}  // namespace kv
