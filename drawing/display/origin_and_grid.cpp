// What the drawing shows besides its objects.
#include "drawing/display/graphics_device.hpp"
#include "drawing/display/paper.hpp"

#include <GL/gl.h>
#include <array>
#include <cmath>
#include <string>

namespace kv {

namespace {
constexpr double x_length = 18, y_length = 12, z_length = 6, gap = 3;  // screen millimetres

// Strokes of the axes' letters in a field of 8 x 9 pixels, from its upper left corner.
struct tletter_line {
  float x1, y1, x2, y2;
};
std::span<const tletter_line> letter_lines(char letter) {
  static constexpr std::array<tletter_line, 2> x = {{{0, 0, 8, 9}, {8, 0, 0, 9}}};
  static constexpr std::array<tletter_line, 3> y = {{{0, 0, 4, 5}, {8, 0, 4, 5}, {4, 5, 4, 9}}};
  static constexpr std::array<tletter_line, 3> z = {{{0, 0, 8, 0}, {8, 0, 0, 9}, {0, 9, 8, 9}}};
  static constexpr std::array<tletter_line, 5> u = {
      {{0, 0, 0, 7}, {0, 7, 2, 9}, {2, 9, 6, 9}, {6, 9, 8, 7}, {8, 7, 8, 0}}};
  if (letter == 'X') return x;
  if (letter == 'Y') return y;
  return letter == 'Z' ? std::span<const tletter_line>(z) : u;
}
}  // namespace

void tgraphics_device::draw_origin(bool draw, bool user) {
  if (!on_screen() && !paper_) return;
  const tpoint origin = user ? view.user_origin : tpoint{};
  const double zoom = view.zoom;
  auto colour = [&](tcolors role) { return colour_of(draw ? role : back_c); };
  auto end = [&](double x, double y, double z) {
    return vec3_from_point(origin + tpoint{x / zoom, y / zoom}, static_cast<float>(z / zoom));
  };
  begin_update();
  draw_axis(origin, end(0, 0, z_length), 'Z', user, colour(user ? oriusrz_c : origemz_c));
  draw_axis(origin, end(0, y_length, 0), 'Y', user, colour(user ? oriusry_c : origemy_c));
  draw_axis(origin, end(x_length, 0, 0), 'X', user, colour(user ? oriusrx_c : origemx_c));
  end_update();
}

void tgraphics_device::draw_axis(const tpoint& origin, const tvec3& end, char letter, bool user, tcolour colour) {
  const bool labelled = letter != 'Z' || view.view_3d;  // seen from above it is a point
  if (paper_) {
    const std::string label = user ? std::string{letter, 'U'} : std::string{letter};
    return paper_->draw_axis(origin, end, labelled ? label : "", colour);
  }
  lines_.add({.width = 2}, std::array{tvertex{vec3_from_point(origin, 0), colour}, tvertex{end, colour}});
  if (!labelled) return;
  const auto aside = static_cast<float>(gap / view.zoom);
  tvec3 corner = end;
  if (letter == 'Y') corner.x += aside;
  else corner.y -= aside;
  draw_letter(letter, corner, 0, colour);
  if (user) draw_letter('U', corner, 11, colour);
}

void tgraphics_device::draw_letter(char letter, const tvec3& corner, float right, tcolour colour) {
  const topengl_view seen = opengl_view();
  std::vector<tvertex> corners;
  for (const auto& [x1, y1, x2, y2] : letter_lines(letter))
    for (const auto& [x, y] : {std::pair(x1, y1), std::pair(x2, y2)})
      corners.push_back({seen.beside(corner, right + x, -y), colour});
  lines_.add({}, corners);
}

void tgraphics_device::draw_grid(bool draw) {
  if (view.view_3d) return;
  const tcolour colour = colour_of(draw ? grade_c : back_c);
  if (paper_) {
    if (auto grid = grid_layout_in_pixels(view, scale)) paper_->draw_grid(*grid, colour);
    return;
  }
  const auto grid = grid_layout_in_pixels(view, scale);
  if (!on_screen() || !grid) return;
  // In the middle of pixels, so that every point looks the same.
  std::vector<tvec3> points;
  auto middle = [](double pixel, float per_unit, float start) {
    return static_cast<float>((std::floor(pixel) + 0.5) / per_unit) + start;
  };
  for (int i = 0; i < grid->count_x; ++i)
    for (int k = 0; k < grid->count_y; ++k)
      points.push_back({middle(grid->first.x + i * grid->step.x, scale.pixels_per_unit_x, view.window.xmin),
                        middle(grid->first.y + k * grid->step.y, scale.pixels_per_unit_y, view.window.ymin), 0});
  begin_update();
  lines_.flush();
  glPointSize(display_scale);
  glColor3ub(static_cast<GLubyte>(colour), static_cast<GLubyte>(colour >> 8), static_cast<GLubyte>(colour >> 16));
  glEnableClientState(GL_VERTEX_ARRAY);
  glVertexPointer(3, GL_FLOAT, 0, points.data());
  glDrawArrays(GL_POINTS, 0, static_cast<GLsizei>(points.size()));
  glDisableClientState(GL_VERTEX_ARRAY);
  end_update();
}

}  // namespace kv
