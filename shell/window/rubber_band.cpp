// The figure that follows the cursor between the stages of a mode. It lies over the picture, which stays as it is.
#include "common/geometry/elements.hpp"
#include "drawing/screen/screen_window.hpp"
#include "shell/window/mouse.hpp"

#include <algorithm>
#include <cmath>
#include <vector>

namespace kv {

namespace {

using tcorners = std::vector<tscreen_point>;

tscreen_point seen_at(const tgraphic_view& view, const tanchor& anchor, bool as_seen) {
  if (as_seen || !view.view.view_3d) return view.world_to_screen_opt(anchor.point, false);
  return view.world_to_screen(vec3_from_point(anchor.point, static_cast<float>(anchor.z)));
}

// With y upwards.
tpoint way(tscreen_point from, tscreen_point to) {
  return {static_cast<double>(to.x) - from.x, static_cast<double>(from.y) - to.y};
}

// Counter-clockwise about the centre, from a point on.
tcorners arc_corners(tscreen_point centre, tscreen_point from, double sweep) {
  constexpr double farthest = 1 << 20;
  const tpoint start = way(centre, from);
  const double radius = std::min(std::hypot(start.x, start.y), farthest), first = std::atan2(start.y, start.x);
  const int chords = 2 + static_cast<int>(sweep * std::sqrt(radius) / 2);  // within half a pixel
  tcorners corners;
  for (int i = 0; i <= chords; ++i) {
    const double angle = first + sweep * i / chords;
    corners.push_back({centre.x + static_cast<int>(std::lround(radius * std::cos(angle))),
                       centre.y - static_cast<int>(std::lround(radius * std::sin(angle)))});
  }
  return corners;
}

tcorners corners_of(tband band, tscreen_point first, tscreen_point second, tscreen_point cursor) {
  switch (band) {
    case tband::line:
      return {first, cursor};
    case tband::rectangle:
      return {first, {cursor.x, first.y}, cursor, {first.x, cursor.y}, first};
    case tband::triangle:
      return {first, cursor, {first.x, cursor.y}, first};
    case tband::circle:
      return arc_corners(first, cursor, 2 * pi);
    case tband::arc: {
      const tpoint start = way(first, second), end = way(first, cursor);
      const double turn = std::atan2(cross(start, end), dot(start, end));
      return arc_corners(first, second, turn < 0 ? turn + 2 * pi : turn);
    }
    case tband::none:
      break;
  }
  return {};
}

tscreen_point on_nearer_axis(tscreen_point anchor, tscreen_point cursor) {
  const tpoint offset = way(anchor, cursor);
  return std::abs(offset.x) > std::abs(offset.y) ? tscreen_point{cursor.x, anchor.y}
                                                 : tscreen_point{anchor.x, cursor.y};
}

}  // namespace

void draw_rubber_band(tmain_window& main) {
  const tmouse_mode& mode = running_mode(main);
  const tscreen_point first = seen_at(main.drawing(), anchors(main)[0], mode.anchors_as_seen);
  const tscreen_point second = seen_at(main.drawing(), anchors(main)[1], mode.anchors_as_seen);
  tscreen_point cursor = cursor_position(main);
  if (mode.keeps_to_axes && main.snap_option) cursor = on_nearer_axis(first, cursor);
  main.screen().area().set_rubber_band(corners_of(mode.band, first, second, cursor));
}

}  // namespace kv
