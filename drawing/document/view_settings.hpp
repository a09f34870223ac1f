#pragma once
// What a drawing keeps of its view, and the scale of the surface that it is drawn on.
#include "common/geometry/matrices.hpp"
#include "common/records/byte_record.hpp"
#include "common/records/plane_figures.hpp"

#include <array>
#include <cstdint>
#include <optional>

namespace kv {

// In drawing units.
struct tview_window {
  float xmin = 0, xmax = 0, ymin = 0, ymax = 0;
  tpoint centre() const { return {(double{xmin} + xmax) / 2, (double{ymin} + ymax) / 2}; }
  friend bool operator==(const tview_window&, const tview_window&) = default;
};

struct tview_settings {
  bool show_origin = true;
  bool show_user_origin = false;  // the grid is then laid from the user origin
  bool show_grid = false;
  bool view_3d = false;
  std::int32_t pixel_left = -130, pixel_top = 130;  // pixels of the drawing's origin, by the window
  tview_window previous_window;
  tview_window window{-130, 130, -130, 130};
  float zoom = 1;  // millimetres on the screen for one in the drawing
  tpoint user_origin{10, 10}, grid_step{10, 10};
  tmat3 view_matrix = mat3_identity();
  tpoint window_centre;
  double view_radius = 0;  // 1.45 times half the width of the drawing area, in drawing units

  // Bytes without a meaning, kept as a drawing brings them.
  std::array<unsigned char, 12> spare_48{};
  std::array<unsigned char, 1> spare_128{};
  std::array<unsigned char, 16> spare_145{};

  // As drawing files hold them.
  using trecord = tbyte_record<169>;
  static tview_settings from(const trecord& record);
  trecord record() const;
  static void fields(auto& settings, auto field);
};

struct tview_scale {
  float pixels_per_unit_x = 1, pixels_per_unit_y = 1;  // of the drawing; set by setup_view_projection()
  float pixels_per_mm_x = 3, pixels_per_mm_y = 3;      // of the screen or paper
  std::uint16_t client_width = 0, client_height = 0;   // of the drawing area, in pixels
  friend bool operator==(const tview_scale&, const tview_scale&) = default;
};

// The grid lines of the window: the first of each direction, the steps and how many.
struct tgrid_layout {
  tpoint first, step;
  int count_x = 0, count_y = 0;
};
// Where (0, 0) of the operator's coordinates lies: (0, 0) unless the user origin is shown.
tpoint user_origin(const tview_settings& view);
// In drawing units; none when the lines would stand 2 screen millimetres apart or closer, or 1000 or farther.
std::optional<tgrid_layout> grid_layout(const tview_settings& view);
// In pixels from the lower left corner.
std::optional<tgrid_layout> grid_layout_in_pixels(const tview_settings& view, const tview_scale& scale);

}  // namespace kv
