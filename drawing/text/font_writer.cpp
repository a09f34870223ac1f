#include "drawing/text/font_writer.hpp"

#include "common/geometry/elements.hpp"
#include "common/text/format.hpp"
#include "drawing/text/biarcs.hpp"
#include "platform/base/codepage.hpp"
#include "platform/base/files.hpp"
#include "platform/base/program.hpp"

#include <cerrno>
#include <cmath>

namespace kv {

namespace {
constexpr int decimals = 5;

class tfont_text {
 public:
  void begin_glyph(int code, double advance) {
    text_ += '#';
    text_ += int_to_str(code);
    end_line({advance});
  }
  void write_contour(const tcontour& contour) {
    if (contour.empty()) return;
    const tpoint start = contour.front().curve[0];
    text_ += 'M';
    end_line({start.x, start.y});
    std::vector<tbezier> smooth;
    for (const toutline_part& part : contour) {
      if (part.straight || (!smooth.empty() && is_corner(smooth.back(), part.curve))) write_curves(smooth);
      if (part.straight) write_segment(part.curve[3]);
      else smooth.push_back(part.curve);
    }
    write_curves(smooth);
  }
  void end_glyph() { text_ += "\r\n"; }
  std::string text() && { return std::move(text_); }

 private:
  static bool is_corner(const tbezier& before, const tbezier& behind) {
    constexpr double kink = 0.05;  // control points lie on a grid, so that smooth outlines turn a little, too
    const tpoint arriving = before[3] - before[2], leaving = behind[1] - behind[0];
    return std::abs(cross(arriving, leaving)) > kink * dot(arriving, leaving);
  }
  void write_curves(std::vector<tbezier>& curves) {
    constexpr double largest_error = 0.00098;  // 0.001 with the rounding of the numbers
    for (const telement& element : arcs_along(curves, largest_error))
      element.kind() == accir ? write_arc(element) : write_segment(element.segment().end);
    curves.clear();
  }
  void write_segment(const tpoint& end) {
    text_ += 'L';
    end_line({end.x, end.y});
  }
  void write_arc(const telement& element) {
    const tpoint end = element_end_point(element);
    const tarc arc = element.arc();
    const double radius = std::abs(arc.radius);
    text_ += 'A';
    write_reals({end.x, end.y, std::abs(arc_sweep(arc)) > pi ? -radius : radius});
    text_ += arc.radius > 0 ? " 1\r\n" : " -1\r\n";
  }
  void write_reals(std::initializer_list<double> reals) {
    for (double real : reals) {
      text_ += ' ';
      text_ += real_to_str(real, decimals);
    }
  }
  void end_line(std::initializer_list<double> reals) {
    write_reals(reals);
    text_ += "\r\n";
  }

  std::string text_;
};
}  // namespace

std::string stroke_font_text(const toutline_font& font, const toutline_font* second) {
  tfont_text text;
  for (int code = 32; code < 256; ++code) {
    const char32_t character = code_point(static_cast<char>(code));
    const bool lacking = !font.has(character) && second && second->has(character);
    const tglyph_outline outline = (lacking ? *second : font).outline(character);
    text.begin_glyph(code, outline.advance);
    for (const tcontour& contour : outline.contours) text.write_contour(contour);
    text.end_glyph();
  }
  return std::move(text).text();
}

int import_windows_font(std::string_view face, int weight, bool italic, std::string& name) {
  constexpr int bold = 700;
  const auto font = toutline_font::installed(face, weight, italic);
  if (!font) return file_result(ENOENT);
  name = face;
  if (italic) name += " I";
  if (weight >= bold) name += " N";
  replace_char(name, '/', '-');
  tpath file;
  if (const int failed = writable_program_file("fontes/" + to_utf8(name) + ".pft", file)) return failed;
  return replace_whole_file(file, stroke_font_text(*font));
}

}  // namespace kv
