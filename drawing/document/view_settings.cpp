#include "drawing/document/view_settings.hpp"

#include "common/records/field_lists.hpp"

#include <cmath>

namespace kv {

// Each member once, with its byte in the record.
void tview_settings::fields(auto& settings, auto field) {
  field(0, settings.show_origin);
  field(1, settings.show_user_origin);
  field(2, settings.show_grid);
  field(3, settings.view_3d);
  field(4, settings.pixel_left);
  field(8, settings.pixel_top);
  field(12, settings.previous_window);
  field(28, settings.window);
  field(44, settings.zoom);
  field(48, settings.spare_48);
  field(60, settings.user_origin);
  field(76, settings.grid_step);
  field(92, settings.view_matrix);
  field(128, settings.spare_128);
  field(129, settings.window_centre);
  field(145, settings.spare_145);
  field(161, settings.view_radius);
}

tview_settings tview_settings::from(const trecord& record) {
  tview_settings settings;
  fields(settings, field_reader(record));
  return settings;
}

tview_settings::trecord tview_settings::record() const {
  trecord record;
  fields(*this, field_writer(record));
  return record;
}

tpoint user_origin(const tview_settings& view) { return view.show_user_origin ? view.user_origin : tpoint{}; }

std::optional<tgrid_layout> grid_layout(const tview_settings& view) {
  const auto& [xmin, xmax, ymin, ymax] = view.window;
  const tpoint step = view.grid_step, origin = user_origin(view);
  auto drawable = [&](double gap) { return gap * view.zoom > 2 && gap * view.zoom < 1000; };
  if (!drawable(step.x) || !drawable(step.y)) return {};
  auto first = [](double from, double gap, double start) { return from - std::trunc((from - start) / gap) * gap; };
  // Only a damaged drawing has a window that needs the limit.
  auto lines = [](double span, double gap) { return static_cast<int>(std::fmin(std::fmax(span / gap, 0), 1e6)) + 2; };
  return tgrid_layout{{first(origin.x, step.x, xmin), first(origin.y, step.y, ymin)},
                      step,
                      lines(xmax - xmin, step.x),
                      lines(ymax - ymin, step.y)};
}

std::optional<tgrid_layout> grid_layout_in_pixels(const tview_settings& view, const tview_scale& scale) {
  auto grid = grid_layout(view);
  if (!grid) return grid;
  auto pixels = [&](const tpoint& p) { return tpoint{p.x * scale.pixels_per_unit_x, p.y * scale.pixels_per_unit_y}; };
  grid->first = pixels(grid->first - tpoint{view.window.xmin, view.window.ymin});
  grid->step = pixels(grid->step);
  return grid;
}

}  // namespace kv
