#include "drawing/display/opengl_lines.hpp"

#include <GL/gl.h>
#include <algorithm>
#include <cmath>
#include <utility>

namespace kv {

namespace {
// Thinner lines would look like beads: they meet now three, now four of a pixel's samples.
constexpr double even_width = 1.2;
constexpr std::size_t ends_a_call = 8192;

// Pixels without and with ink, in turn.
std::span<const double> gaps_and_dashes(tline_pattern pattern) {
  static constexpr std::array dash{8.0, 8.0}, dot{2.0, 2.0};
  static constexpr std::array dash_dot{6.0, 4.0, 6.0, 16.0};
  switch (pattern) {
    case tline_pattern::dash:
      return dash;
    case tline_pattern::dot:
      return dot;
    case tline_pattern::dash_dot:
      return dash_dot;
    default:
      return {};
  }
}

// OpenGL in software draws a line in half the time of a rectangle, but loses what it covers of the last pixels before
// one of its tiles. `low` is where the line begins to cover something, across or up the picture.
bool loses_pixels(double low) {
  constexpr double tile = 64, tolerance = 0.01;
  return low - tile * std::floor(low / tile) > tile - 1 - tolerance;
}
}  // namespace

topengl_lines::tpixel topengl_lines::pixel_of(const tplace& place) const {
  const auto& [x_row, y_row, z_row] = view_.matrix.rows;
  const auto& [x, y] = place.point;
  auto seen = [&](const std::array<float, 3>& row) { return row[0] * x + row[1] * y + row[2] * place.z; };
  return {(seen(x_row) - view_.xmin) * view_.pixels_per_unit_x, (seen(y_row) - view_.ymin) * view_.pixels_per_unit_y,
          seen(z_row)};
}

// False when nothing is seen. Only what goes far beyond the picture is cut.
bool topengl_lines::clip(tpixel& from, tpixel& to) const {
  constexpr double margin = 8, far = 4096;
  double first = 0, last = 1;
  auto keep = [&](double start, double end, double size) {
    const auto [low, high] = std::minmax(start, end);
    if (!(high >= -margin && low <= size + margin)) return false;
    if (low > -far && high < size + far) return true;
    const double at_low = (-margin - start) / (end - start), at_high = (size + margin - start) / (end - start);
    first = std::max(first, std::min(at_low, at_high));
    last = std::min(last, std::max(at_low, at_high));
    return first <= last;
  };
  if (!keep(from.x, to.x, view_.size.width) || !keep(from.y, to.y, view_.size.height)) return false;
  if (first == 0 && last == 1) return true;
  const tpixel start = from, end = to;
  auto at = [&](double part) {
    return tpixel{start.x + part * (end.x - start.x), start.y + part * (end.y - start.y),
                  start.z + part * (end.z - start.z)};
  };
  from = at(first);
  to = at(last);
  return true;
}

void topengl_lines::add(const topengl_look& look, std::span<const tvertex> pairs) {
  for (std::size_t i = 0; i + 1 < pairs.size(); i += 2) {
    tpixel from = pixel_of(pairs[i].place), to = pixel_of(pairs[i + 1].place);
    if (clip(from, to)) add_line(look, from, to, pairs[i].colour);
  }
}

void topengl_lines::add_strip(const topengl_look& look, std::span<const tvertex> strip) {
  double way = 0;
  for (std::size_t i = 1; i < strip.size(); ++i)
    add_pattern(look, pixel_of(strip[i - 1].place), pixel_of(strip[i].place), strip[i].colour, way);
}

void topengl_lines::add_strip(const topengl_look& look, std::span<const tplace> strip, tcolour colour, double way) {
  for (std::size_t i = 1; i < strip.size(); ++i)
    add_pattern(look, pixel_of(strip[i - 1]), pixel_of(strip[i]), colour, way);
}

// `way` is how far the pattern has come; only the seen part is drawn, in the same places as the whole would be.
void topengl_lines::add_pattern(const topengl_look& look, const tpixel& from, const tpixel& to, tcolour colour,
                                double& way) {
  const std::span<const double> pattern = gaps_and_dashes(look.pattern);
  const double start = way, length = std::hypot(to.x - from.x, to.y - from.y);
  way += length;
  tpixel seen_from = from, seen_to = to;
  if (!clip(seen_from, seen_to)) return;
  if (pattern.empty()) return add_line(look, seen_from, seen_to, colour);

  const double scale = view_.display_scale, seen = std::hypot(seen_to.x - seen_from.x, seen_to.y - seen_from.y);
  auto at = [&](double distance) {
    const double part = distance / seen;
    return tpixel{seen_from.x + part * (seen_to.x - seen_from.x), seen_from.y + part * (seen_to.y - seen_from.y),
                  seen_from.z + part * (seen_to.z - seen_from.z)};
  };
  double period = 0;
  for (double piece : pattern) period += piece * scale;
  // Distances from where the line comes into sight, so that they stay exact on a very long one.
  double place = -std::fmod(start + std::hypot(seen_from.x - from.x, seen_from.y - from.y), period);
  while (place < seen)
    for (std::size_t i = 0; i < pattern.size(); i += 2) {
      const double dash = place + pattern[i] * scale, end = dash + pattern[i + 1] * scale;
      if (end > 0 && dash < seen) add_line(look, at(std::max(dash, 0.0)), at(std::min(end, seen)), colour);
      place = end;
    }
}

void topengl_lines::add_mark(const topengl_look& look, const tplace& place, std::span<const tmark_line> lines,
                             tcolour colour) {
  const tpixel at = pixel_of(place);
  const double scale = view_.display_scale;
  for (const auto& [x1, y1, x2, y2] : lines) {
    tpixel from{at.x + x1 * scale, at.y - y1 * scale, at.z}, to{at.x + x2 * scale, at.y - y2 * scale, at.z};
    if (clip(from, to)) add_line(look, from, to, colour);
  }
}

void topengl_lines::add_dot(const tplace& place, tcolour colour) {
  const auto [x, y, z] = pixel_of(place);
  const double left = std::floor(x), middle = std::floor(y) + 0.5, width = view_.display_scale;
  tpixel from{left, middle, z}, to{left + width, middle, z};
  if (clip(from, to)) add_line({}, from, to, colour);
}

// The rectangles of a call come after its lines, but whatever is added later has to lie on top.
void topengl_lines::begin_line(const tstate& state, tcolour colour) {
  const bool covers = !corners_.empty() && corners_.back().colour != colour;
  if (covers || state != state_ || ends_.size() + corners_.size() >= ends_a_call) flush();
  state_ = state;
}

void topengl_lines::add_line(const topengl_look& look, tpixel from, tpixel to, tcolour colour) {
  double x = to.x - from.x, y = to.y - from.y, length = std::sqrt(x * x + y * y);
  constexpr double longest = 1e6;
  if (!(length < longest)) return;  // a damaged drawing may have elements without end
  // What is smaller than a pixel, or seen end on, is a dot.
  if (length < 1) {
    const double middle_x = (from.x + to.x) / 2, middle_y = (from.y + to.y) / 2;
    from.x = middle_x - 0.5, to.x = middle_x + 0.5, from.y = to.y = middle_y;
    x = length = 1, y = 0;
  }

  const double width = look.width * view_.display_scale * even_width;
  begin_line({look.invert, width}, colour);
  auto end = [&](const tpixel& at, double aside_x = 0, double aside_y = 0) {
    return tend{static_cast<float>(at.x + aside_x), static_cast<float>(at.y + aside_y), static_cast<float>(at.z),
                colour};
  };
  const double aside_x = -y * width / 2 / length, aside_y = x * width / 2 / length;
  if (loses_pixels(std::min(from.x, to.x) - std::abs(aside_x)) ||
      loses_pixels(std::min(from.y, to.y) - std::abs(aside_y)))
    corners_.insert(corners_.end(), {end(from, aside_x, aside_y), end(to, aside_x, aside_y),
                                     end(to, -aside_x, -aside_y), end(from, -aside_x, -aside_y)});
  else ends_.insert(ends_.end(), {end(from), end(to)});
}

void topengl_lines::flush() {
  if (ends_.empty() && corners_.empty()) return;
  constexpr double depth = 5000;
  glMatrixMode(GL_MODELVIEW);
  glPushMatrix();
  glLoadIdentity();
  glMatrixMode(GL_PROJECTION);
  glPushMatrix();
  glLoadIdentity();
  glOrtho(0, view_.size.width, 0, view_.size.height, -depth, depth);
  if (state_.invert) {
    glEnable(GL_COLOR_LOGIC_OP);
    glLogicOp(GL_INVERT);
  }
  glLineWidth(static_cast<float>(state_.width));
  glEnableClientState(GL_VERTEX_ARRAY);
  glEnableClientState(GL_COLOR_ARRAY);
  for (auto [shape, ends] : {std::pair(GL_LINES, &ends_), std::pair(GL_QUADS, &corners_)}) {
    if (ends->empty()) continue;
    glVertexPointer(3, GL_FLOAT, sizeof(tend), &ends->front().x);
    glColorPointer(4, GL_UNSIGNED_BYTE, sizeof(tend), &ends->front().colour);
    glDrawArrays(shape, 0, static_cast<GLsizei>(ends->size()));
    ends->clear();
  }
  glDisableClientState(GL_COLOR_ARRAY);
  glDisableClientState(GL_VERTEX_ARRAY);
  glLineWidth(1);
  glDisable(GL_COLOR_LOGIC_OP);
  glPopMatrix();
  glMatrixMode(GL_MODELVIEW);
  glPopMatrix();
  glMatrixMode(GL_PROJECTION);
}

}  // namespace kv
