#include "devtools/make_font/centre_lines.hpp"

#include "common/geometry/elements.hpp"
#include "devtools/make_font/pen_path.hpp"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <utility>

namespace kv {

namespace {
double signed_area(const tpen_path& contour) {
  double area = 0;
  for (std::size_t i = 0; i < contour.size(); ++i)
    area += cross(contour[i].point, contour[(i + 1) % contour.size()].point) / 2;
  return area;
}

bool is_inside(const tpen_path& contour, const tpoint& point) {
  bool inside = false;
  for (std::size_t i = 0; i < contour.size(); ++i) {
    const tpoint &a = contour[i].point, &b = contour[(i + 1) % contour.size()].point;
    if ((a.y > point.y) != (b.y > point.y) && point.x < a.x + (point.y - a.y) / (b.y - a.y) * (b.x - a.x))
      inside = !inside;
  }
  return inside;
}

// A connected part of a letter: its outer contour and the holes in it.
class tpen_shape {
 public:
  explicit tpen_shape(std::vector<tpen_path> contours)
      : contours_(std::move(contours)), inwards_(signed_area(contours_.front()) > 0 ? 1 : -1) {
    std::vector<double> rooms;
    for (const tpen_path& contour : contours_)
      for (const tpen_point& point : contour) rooms.push_back(room_at(point));
    const auto middle = rooms.begin() + static_cast<std::ptrdiff_t>(rooms.size() / 2);
    std::ranges::nth_element(rooms, middle);
    pen_ = *middle;
  }

  std::vector<telement> strokes() {
    std::vector<telement> strokes;
    if (draw_dot(strokes)) return strokes;
    for (const tpen_path& side : sides()) keep_new_parts(side);
    join_in_line();
    for (tpen_path& path : paths_) {
      straighten(path);
      drop_hooks(path);
    }
    join_at_meetings();
    for (tpen_path& path : paths_) {
      straighten(path);
      append_strokes(path, strokes);
    }
    return strokes;
  }

 private:
  tpoint normal(const tpen_point& point) const { return inwards_ * tpoint{-point.direction.y, point.direction.x}; }

  // Radius of the largest circle in the shape that touches the outline there.
  double room_at(const tpen_point& point) const {
    constexpr double too_near = 0.01, slack = 1e-3;
    double radius = 1;
    for (const tpen_path& contour : contours_)
      for (const tpen_point& other : contour) {
        const tpoint way = other.point - point.point;
        const double inside = dot(way, normal(point)), square = dot(way, way);
        if (inside > slack && square > too_near * too_near) radius = std::min(radius, square / (2 * inside));
      }
    return radius;
  }
  // From a point to the outline.
  double room_around(const tpoint& point) const {
    double room = 1;
    for (const tpen_path& contour : contours_)
      for (const tpen_point& other : contour) room = std::min(room, length_of(other.point - point));
    return room;
  }
  bool holds(const tpoint& from, const tpoint& to) const {
    constexpr int steps = 8;
    for (int i = 0; i <= steps; ++i) {
      const tpoint point = from + static_cast<double>(i) / steps * (to - from);
      if (std::ranges::count_if(contours_, [&](const tpen_path& c) { return is_inside(c, point); }) != 1) return false;
    }
    return true;
  }

  // A small circle, since the pen does not move on a dot.
  bool draw_dot(std::vector<telement>& strokes) const {
    tbox box;
    for (const tpen_point& point : contours_.front())
      extend_bounding_box(box, {point.point.x, point.point.y, point.point.x, point.point.y});
    if (contours_.size() > 1 || std::max(box.xmax - box.xmin, box.ymax - box.ymin) > 3.8 * pen_) return false;
    const tpoint centre = middle_of({box.xmin, box.ymin}, {box.xmax, box.ymax});
    constexpr int parts = 3;
    strokes.push_back(point_element(point_at(centre, pen_, 0)));
    for (int i = 0; i < parts; ++i)
      strokes.push_back(
          arc_element({centre, normalize_angle(2 * pi * i / parts), normalize_angle(2 * pi * (i + 1) / parts), pen_}));
    return true;
  }

  // --- the way of the pen, seen from the outline

  // Along every side of the strokes, longest first.
  std::vector<tpen_path> sides() const {
    std::vector<tpen_path> sides;
    for (const tpen_path& contour : contours_) append_sides(contour, sides);
    std::ranges::sort(sides, std::greater(), [](const tpen_path& side) { return length_of(side); });
    return sides;
  }
  void append_sides(const tpen_path& contour, std::vector<tpen_path>& sides) const {
    sides.emplace_back();
    for (std::size_t i = 0; i < contour.size(); ++i) {
      const tpen_point& point = contour[i];
      const bool on_stroke = room_at(point) > 0.93 * pen_;
      const tpen_point centre{point.point + pen_ * normal(point), point.direction, point.straight};
      tpen_path& side = sides.back();
      if (!side.empty() && (!on_stroke || turns(contour[i - 1], point, side.back(), centre))) sides.emplace_back();
      if (on_stroke) go_on(sides.back(), centre);
    }
  }
  // Around the end of a stroke and around a corner the pen stands still.
  static bool turns(const tpen_point& before, const tpen_point& behind, const tpen_point& centre_before,
                    const tpen_point& centre_behind) {
    const double way = length_of(behind.point - before.point);
    return dot(before.direction, behind.direction) < 0.8 ||
           (way > 1e-3 && length_of(centre_behind.point - centre_before.point) < 0.6 * way);
  }
  // Never back, which the outline may do a little where its parts join.
  static void go_on(tpen_path& path, const tpen_point& point) {
    constexpr double shortest = 0.003;
    if (!path.empty() && dot(point.point - path.back().point, path.back().direction) < shortest) path.pop_back();
    path.push_back(point);
  }

  // Every stroke has two sides, of which junctions interrupt one or both.
  void keep_new_parts(const tpen_path& side) {
    const std::vector<tpen_path> drawn = paths_;
    tpen_path part;
    auto finish = [&] {
      if (length_of(part) > 0.8 * pen_) paths_.push_back(part);
      part.clear();
    };
    for (const tpen_point& point : side) {
      if (is_drawn(point, drawn)) finish();
      else part.push_back(point);
    }
    finish();
  }
  bool is_drawn(const tpen_point& point, const std::vector<tpen_path>& drawn) const {
    for (const tpen_path& path : drawn)
      for (std::size_t i = 1; i < path.size(); ++i)
        if (std::abs(cross(path[i].direction, point.direction)) < 0.5 &&
            nearest_on_segment(point.point, {path[i - 1].point, path[i].point}).distance < 0.3 * pen_)
          return true;
    return false;
  }

  // Where the outline begins to turn around the end of a straight stroke.
  void drop_hooks(tpen_path& path) const {
    for (int end = 0; end < 2 && !is_ring(path); ++end) {
      const auto straight = std::ranges::find_if(path, [](const tpen_point& point) { return point.straight; });
      if (straight != path.end() && length_of(straight->point - path.front().point) < 0.6 * pen_)
        path.erase(path.begin(), straight);
      reverse(path);
    }
  }

  // --- across junctions

  struct tend {
    std::size_t path;
    bool back;
  };
  const tpen_point& point_of(const tend& end) const {
    return end.back ? paths_[end.path].back() : paths_[end.path].front();
  }
  tpoint outwards(const tend& end) const { return (end.back ? 1 : -1) * point_of(end).direction; }
  std::vector<tend> open_ends() const {
    std::vector<tend> ends;
    for (std::size_t i = 0; i < paths_.size(); ++i)
      if (!is_ring(paths_[i])) ends.insert(ends.end(), {{i, false}, {i, true}});
    return ends;
  }

  // The way from one end to another that goes on in its direction.
  std::optional<double> gap_in_line(const tend& a, const tend& b) const {
    const tpoint way = point_of(b).point - point_of(a).point;
    const double length = length_of(way);
    const bool ahead = dot(way, outwards(a)) > 0.9 * length && dot(way, outwards(b)) < -0.9 * length;
    if (length > 6 * pen_ || dot(outwards(a), outwards(b)) > -0.8 || (!ahead && length > 0.5 * pen_)) return {};
    if (!holds(point_of(a).point, point_of(b).point)) return {};
    return length;
  }
  void join_in_line() {
    for (;;) {
      const std::vector<tend> ends = open_ends();
      double least = 1e37;
      tend first{}, second{};
      for (std::size_t i = 0; i < ends.size(); ++i)
        for (std::size_t j = i + 1; j < ends.size(); ++j)
          if (const auto gap = gap_in_line(ends[i], ends[j]); gap && *gap < least)
            least = *gap, first = ends[i], second = ends[j];
      if (least > 1e36) return;
      join(first, second);
    }
  }
  void join(const tend& a, const tend& b) {
    tpen_path first = paths_[a.path], second = paths_[b.path];
    if (a.path == b.path) {
      second = {second.front()};
    } else {
      if (!a.back) reverse(first);
      if (b.back) reverse(second);
    }
    while (first.size() > 1 && dot(second.front().point - first.back().point, first.back().direction) < 0.003)
      first.pop_back();
    const tpoint way = second.front().point - first.back().point;
    const bool straight = dot(first.back().direction, second.front().direction) > 0.998 &&
                          std::abs(cross(way, first.back().direction)) < 0.2 * pen_;
    if (!straight && a.path != b.path) {  // room for a smooth curve between the two
      shorten(first, pen_);
      reverse(second);
      shorten(second, pen_);
      reverse(second);
    }
    first.back().straight = straight;
    first.insert(first.end(), second.begin(), second.end());
    paths_[a.path] = first;
    if (a.path != b.path) paths_.erase(paths_.begin() + static_cast<std::ptrdiff_t>(b.path));
  }

  // At its end, but never by more than half.
  static void shorten(tpen_path& path, double length) {
    const tpoint end = path.back().point;
    for (std::size_t least = path.size() / 2 + 1; path.size() > least && length_of(path.back().point - end) < length;)
      path.pop_back();
  }

  // From an end in its direction to the nearest other stroke, or to where that one would come by.
  std::optional<tpoint> meeting_of(const tend& end) const {
    const double reach = 4 * pen_;
    const tpoint from = point_of(end).point, way = outwards(end);
    double nearest = reach;
    std::optional<tpoint> found;
    for (std::size_t p = 0; p < paths_.size(); ++p) {
      const tpen_path& path = paths_[p];
      const double beyond = is_ring(path) ? 0 : reach;
      for (std::size_t i = 1; i < path.size(); ++i) {
        if (p == end.path && (end.back ? i + 3 > path.size() : i < 3)) continue;
        const tpoint start = path[i - 1].point, edge = path[i].point - start;
        const double length = length_of(edge), sine = cross(way, edge) / length;
        if (std::abs(sine) < 0.12) continue;
        const double distance = cross(start - from, edge) / length / sine, along = cross(start - from, way) / sine;
        if (along < (i == 1 ? -beyond : 0) || along > length + (i + 1 == path.size() ? beyond : 0)) continue;
        if (distance < -0.7 * pen_ || std::abs(distance) > nearest) continue;
        const tpoint meeting = from + distance * way;
        if (!holds(from, meeting) || room_around(meeting) < 0.8 * pen_) continue;
        nearest = std::abs(distance);
        found = meeting;
      }
    }
    return found;
  }
  void join_at_meetings() {
    std::vector<std::pair<tend, tpoint>> meetings;
    for (const tend& end : open_ends())
      if (const auto meeting = meeting_of(end)) meetings.emplace_back(end, *meeting);
    for (const auto& [end, meeting] : meetings) {
      tpen_path& path = paths_[end.path];
      if (!end.back) reverse(path);
      while (path.size() > 2 && dot(meeting - path.back().point, path.back().direction) < 0) path.pop_back();
      path.back().straight = true;
      path.push_back({meeting, path.back().direction});
      if (!end.back) reverse(path);
    }
  }

  std::vector<tpen_path> contours_;  // the outer one first
  int inwards_;                      // 1: to the left of the outline
  double pen_ = 0;                   // its radius
  std::vector<tpen_path> paths_;
};

// Outer contours run one way round, holes the other.
std::vector<tpen_shape> shapes_of(const std::vector<tcontour>& outline) {
  std::vector<tpen_path> contours;
  for (const tcontour& contour : outline)
    if (!contour.empty()) contours.push_back(points_along(contour));
  std::ranges::sort(contours, std::greater(), [](const tpen_path& contour) { return std::abs(signed_area(contour)); });

  std::vector<std::vector<tpen_path>> groups;
  for (const tpen_path& contour : contours) {
    const bool outer = signed_area(contour) * signed_area(contours.front()) > 0;
    const auto around = std::find_if(groups.rbegin(), groups.rend(), [&](const std::vector<tpen_path>& group) {
      return is_inside(group.front(), contour.front().point);
    });
    if (outer || around == groups.rend()) groups.push_back({contour});
    else around->push_back(contour);
  }
  return {groups.begin(), groups.end()};
}
}  // namespace

std::vector<telement> centre_lines(const std::vector<tcontour>& outline) {
  std::vector<telement> strokes;
  for (tpen_shape& shape : shapes_of(outline)) {
    const std::vector<telement> found = shape.strokes();
    strokes.insert(strokes.end(), found.begin(), found.end());
  }
  return strokes;
}

}  // namespace kv
