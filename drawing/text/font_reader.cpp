// A font file has one record a line: "# 65 0.7" or "$ A 0.7" begins a character with its advance, "M x y" moves,
// "L x y" draws a segment and "A x y r d" an arc.
#include "common/geometry/circles.hpp"
#include "common/geometry/elements.hpp"
#include "common/text/format.hpp"
#include "common/text/numbers.hpp"
#include "drawing/text/text_font.hpp"
#include "platform/base/codepage.hpp"
#include "platform/base/program.hpp"
#include "platform/files/files.hpp"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>

namespace kv {

namespace {
constexpr int defined_twice = 312, wrong_line = 315;

void skip_blanks(std::string_view& text) { text.remove_prefix(std::min(text.find_first_not_of(' '), text.size())); }

std::string_view take_field(std::string_view& text) {
  skip_blanks(text);
  const std::string_view field = text.substr(0, text.find(' '));
  text.remove_prefix(field.size());
  return field;
}

// So many numbers, or none when one of them is missing or has no value.
template <std::size_t count>
std::optional<std::array<double, count>> take_reals(std::string_view& text) {
  std::array<double, count> reals;
  for (double& real : reals) {
    const auto value = read_real(take_field(text));
    if (!value || *value == no_value) return {};
    real = *value;
  }
  return reals;
}

// Radius above 0: the arc of at most half a turn.
std::optional<tarc> arc_between(const tpoint& start, const tpoint& end, double radius, double direction) {
  circles_through_two_points(start, end, std::abs(radius));
  if (geo_circles.empty()) return {};
  const bool centre_on_right = (direction < 0) == (radius > 0);
  const tpoint centre = geo_circles[centre_on_right ? geo_circles.count() - 1 : 0].centre;
  return tarc{centre, direction_from(centre, start), direction_from(centre, end), std::abs(radius) * direction};
}
}  // namespace

class tfont_reader {
 public:
  explicit tfont_reader(ttext_font& font) : font_(font) {}

  int read_line(std::string_view line) {
    skip_blanks(line);
    if (line.empty()) return 0;
    const char record = line.front();
    line.remove_prefix(1);
    skip_blanks(line);
    if (line.empty()) return wrong_line;
    switch (record) {
      case '#': {
        finish_glyph();
        const auto code = text_to_int(take_field(line));
        return code ? begin_glyph(static_cast<unsigned char>(*code), line) : wrong_line;
      }
      case '$':
        finish_glyph();
        return begin_glyph(static_cast<unsigned char>(line.front()), line.substr(1));
      default:
        return glyph_ ? read_stroke(lower_char(record), line) : wrong_line;
    }
  }

  void finish_glyph() {
    if (glyph_ && !glyph_->strokes.empty()) {
      glyph_->left_bearing = ink_.xmin;
      glyph_->right_bearing = glyph_->advance - ink_.xmax;
    }
    glyph_ = nullptr;
  }

 private:
  int begin_glyph(std::size_t code, std::string_view advance) {
    if (code < ttext_font::first_code) return 0;
    tglyph& glyph = font_.glyphs_[code - ttext_font::first_code];
    if (glyph.defined) return defined_twice;
    glyph.defined = true;
    glyph_ = &glyph;
    ink_ = {};
    pen_ = {};
    const auto width = read_real(take_field(advance));
    glyph.advance = width.value_or(0);
    return width ? 0 : wrong_line;
  }

  int read_stroke(char record, std::string_view fields) {
    if (record == 'm' || record == 'l') {
      const auto to = take_reals<2>(fields);
      if (!to) return wrong_line;
      const tpoint end{(*to)[0], (*to)[1]};
      append(record == 'm' ? point_element(end) : segment_element(segment_between(pen_, end)));
      return 0;
    }
    if (record != 'a') return wrong_line;
    const auto way = take_reals<4>(fields);
    if (!way || std::abs((*way)[3]) != 1) return wrong_line;
    const auto arc = arc_between(pen_, {(*way)[0], (*way)[1]}, (*way)[2], (*way)[3]);
    if (!arc) return geo_error;
    append(arc_element(*arc));
    return 0;
  }

  void append(telement stroke) {
    stroke.set_box(element_bounds(stroke));
    ink_.xmin = std::min(ink_.xmin, stroke.box().xmin);
    ink_.xmax = std::max(ink_.xmax, stroke.box().xmax);
    pen_ = element_end_point(stroke);
    glyph_->strokes.push_back(stroke);
  }

  ttext_font& font_;
  tglyph* glyph_ = nullptr;  // the one being read
  tbox ink_;
  tpoint pen_;
};

int ttext_font::load_text_font(const tpath& path, int& line) {
  constexpr std::size_t longest_line = 255;
  glyphs_ = {};
  line = 0;
  tfile file;
  if (const int failed = file.open(path, topen::read)) return failed;
  tfont_reader reader(*this);
  for (std::string text; file.read_line(text);) {
    ++line;
    if (const int wrong = reader.read_line(std::string_view(text).substr(0, longest_line))) {
      reader.finish_glyph();
      return wrong;
    }
  }
  reader.finish_glyph();
  return file.close();
}

tpath text_font_file(std::string_view name) { return program_file("fontes/" + to_utf8(name) + ".pft"); }

}  // namespace kv
