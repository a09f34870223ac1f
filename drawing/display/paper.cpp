#include "drawing/display/paper.hpp"

#include "common/geometry/foundations.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

namespace {
constexpr double dot_length = 0.6;  // millimetres of paper, whatever its resolution

int nearest(double value) { return static_cast<int>(std::lround(value)); }

struct tpixel_line {
  tscreen_point from, to;
};

// The part between 0 and the limit of the axis that the members stand for.
void cut(tpixel_line& line, std::int32_t tscreen_point::*along, std::int32_t tscreen_point::*across, int limit) {
  const tscreen_point from = line.from, to = line.to;
  const double slope =
      (static_cast<double>(to.*across) - from.*across) / (static_cast<double>(to.*along) - from.*along);
  for (tscreen_point* end : {&line.from, &line.to}) {
    const int border = std::clamp(end->*along, 0, limit);
    if (border != end->*along)
      end->*across = from.*across + nearest(slope * (static_cast<double>(border) - from.*along));
    end->*along = border;
  }
}

// What is seen of a line, none when nothing is. Only its longer direction is cut, so that its slope stays exact.
std::optional<tpixel_line> seen_part(tpixel_line line, const tview_scale& scale) {
  const int width = scale.client_width, height = scale.client_height;
  const auto [left, right] = std::minmax(line.from.x, line.to.x);
  const auto [top, bottom] = std::minmax(line.from.y, line.to.y);
  if (right < 0 || left > width || bottom < 0 || top > height) return {};
  if (left >= 0 && right <= width && top >= 0 && bottom <= height) return line;
  const std::int64_t across = std::int64_t{right} - left, down = std::int64_t{bottom} - top;
  if (down > across) cut(line, &tscreen_point::y, &tscreen_point::x, height);
  else cut(line, &tscreen_point::x, &tscreen_point::y, width);
  return line;
}
}  // namespace

tscreen_point tgraphics_device::tpaper::pixel(const tplace& place) const {
  return view_.view.view_3d ? view_.world_to_screen(vec3_from_point(place.point, static_cast<float>(place.z)))
                            : view_.world_to_screen_opt(place.point, false);
}

void tgraphics_device::tpaper::set_pen(const tpen& pen) {
  if (pen_ == pen) return;
  pen_ = pen;
  canvas_.set_pen(pen);
}

void tgraphics_device::tpaper::lines(const std::vector<tscreen_point>& corners) {
  std::vector<tscreen_point> seen;
  auto send = [&] {
    if (!seen.empty()) canvas_.lines(seen);
    seen.clear();
  };
  for (std::size_t i = 1; i < corners.size(); ++i) {
    const auto part = seen_part({corners[i - 1], corners[i]}, view_.scale);
    if (!part) continue;
    if (seen.empty() || seen.back() != part->from) {
      send();
      seen.push_back(part->from);
    }
    seen.push_back(part->to);
  }
  send();
}

void tgraphics_device::tpaper::draw(const telement& element, double z, const telement_look& look, tcolour own_colour) {
  const int dot = std::max(1, nearest(dot_length * view_.scale.pixels_per_mm_x));
  const tpen pen{look.line.pattern, look.line.width * pen_factor_, ink(look.colour), look.line.invert, dot};
  element_strokes(element, z, view_.view.view_3d, strokes_);
  for (const tstroke& stroke : strokes_) {
    if (stroke.second_diameter) set_pen({tline_pattern::dot, 1, own_colour, look.line.invert, dot});
    else set_pen(pen);
    draw_stroke(stroke);
  }
}

void tgraphics_device::tpaper::draw_stroke(const tstroke& stroke) {
  switch (stroke.kind) {
    case tstroke::tkind::line:
      return lines({pixel(stroke.start), pixel(stroke.end)});
    case tstroke::tkind::turn:
      return draw_turn(stroke);
    case tstroke::tkind::point:
      return draw_point(stroke.start);
    case tstroke::tkind::arrow:
      return draw_arrow_head(stroke.start, stroke.angle, arrow_size);
    case tstroke::tkind::ring:
      return draw_turn(turn_of_ring(stroke, view_.view.zoom));
  }
}

void tgraphics_device::tpaper::draw_turn(const tstroke& turn) {
  for (const tseen_stretch& seen : seen_stretches(turn, view_.scale.pixels_per_unit_x, view_.opengl_view())) {
    std::vector<tscreen_point> corners;
    for (const tplace& corner : seen.corners) corners.push_back(pixel(corner));
    lines(corners);
  }
}

void tgraphics_device::tpaper::draw_point(const tplace& place) {
  const auto [x, y] = pixel(place);
  if (x < 0 || y < 0 || x >= view_.scale.client_width || y >= view_.scale.client_height) return;
  const int size = nearest(view_.scale.pixels_per_mm_x);
  canvas_.lines(
      std::array<tscreen_point, 5>{{{x - size, y}, {x, y - size}, {x + size, y}, {x, y + size}, {x - size, y}}});
}

void tgraphics_device::tpaper::draw_arrow_head(const tplace& tip, double direction, double length) {
  const auto [barb, middle, other_barb] = arrow_head(tip, direction, length / view_.view.zoom);
  canvas_.lines(std::array{pixel(barb), pixel(middle), pixel(other_barb)});
}

void tgraphics_device::tpaper::draw_grid(const tgrid_layout& grid, tcolour colour) {
  for (int i = 0; i < grid.count_x; ++i)
    for (int k = 0; k < grid.count_y; ++k)
      canvas_.pixel({nearest(grid.first.x + i * grid.step.x),
                     view_.scale.client_height - nearest(grid.first.y + k * grid.step.y)},
                    colour);
}

void tgraphics_device::tpaper::draw_axis(const tpoint& origin, const tplace& end, std::string_view label,
                                         tcolour colour) {
  set_pen({tline_pattern::solid, 2 * pen_factor_, ink(colour)});
  const tscreen_point tip = pixel(end);
  canvas_.line(pixel({origin}), tip);
  if (label.empty()) return;
  const tview_scale& scale = view_.scale;
  canvas_.set_font({nearest(6 * scale.pixels_per_mm_y), 700, nearest(2 * scale.pixels_per_mm_x)});
  canvas_.text({tip.x + nearest(3 * view_.view.zoom), tip.y}, label, ink(colour), ttext_anchor::baseline);
}

}  // namespace kv
