#include "cam/paths/ramps.hpp"

#include "common/geometry/intersections.hpp"
#include "drawing/contours/path_elements.hpp"
#include "drawing/kernel/closure.hpp"
#include "platform/base/faults.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

namespace {

// The room for a ramp, from its free end to the start of the path.
struct tramp_room : trecord_view<tramp_room, trram> {
  double length = 0, direction = 0;

  static constexpr void fields(auto& v, auto field) {
    field(84, v.length);
    field(92, v.direction);
  }
};

struct tray_hit {
  double distance = 1e8;
  int contour = -1;          // none
  int start_contour = -1;    // on which the ray starts
  bool from_behind = false;  // at a corner: one of its elements is met so
};

double direction_at_point(const telement& element, const tpoint& point) {
  if (element.kind() == sgret) return element.segment().angle;
  return direction_from(element.arc().centre, point) + sign_tol(element.arc().radius) * pi / 2;
}

tray_hit cast_ray(const tpoint& from, double angle, std::span<tdrawing_object* const> contours, int winding) {
  tray_hit hit;
  const tpoint way = point_at({}, 1, angle);
  const tsegment ray{from, from + way, angle};
  for (int i = 0; i < std::ssize(contours); ++i) {
    for (const telement& element : contours[i]->elements()) {
      if (!is_path_element(element)) continue;
      const tmeeting meeting = element.kind() == sgret ? segments_meeting(ray, element.segment(), true, false)
                                                       : segment_arc_meeting(ray, element.arc(), true, false);
      for (const tpoint& point : meeting.points) {
        const double distance = dot(point - from, way);
        if (std::abs(distance) <= geo_tolerance) hit.start_contour = i;
        if (distance <= geo_tolerance || distance > hit.distance + geo_tolerance) continue;
        if (distance < hit.distance - geo_tolerance) hit.from_behind = false;
        hit.from_behind |= std::sin(direction_at_point(element, point) - angle) * winding <= 0;
        if (distance >= hit.distance) continue;
        hit.distance = distance;
        hit.contour = i;
      }
    }
  }
  return hit;
}

// A ray that starts on a contour may have left the pocket at once, and then meets the next wall from behind.
bool is_free(const tray_hit& hit) {
  if (hit.contour < 0) return false;
  if (hit.start_contour < 0) return true;
  return (hit.contour == 0 || hit.contour != hit.start_contour) && !hit.from_behind;
}

}  // namespace

telement ramp_record(const tpoint& free_end, const tpoint& path_start) {
  telement ramp = ramp_move(position_at(free_end, 0), position_at(path_start, 0));
  tramp_room{.length = point_distance(free_end, path_start), .direction = direction_from(free_end, path_start)}.put(
      ramp);
  return ramp;
}

std::optional<telement> find_ramp_direction(double least_length, const tpoint& point,
                                            std::span<tdrawing_object* const> contours) {
  constexpr int directions = 72;
  if (contours.empty()) return {};
  const int winding = is_closed_contour(*contours.front(), twinding::sign);
  tpolar longest;
  for (int i = 0; i < directions; ++i) {
    const double angle = normalize_angle(pi + i * 2 * pi / directions);
    const tray_hit hit = cast_ray(point, angle, contours, winding);
    if (is_free(hit) && is_shorter(longest.distance, hit.distance)) longest = {hit.distance, angle};
  }
  if (!(longest.distance > std::max(least_length, 0.0) + 0.0005)) return {};
  return ramp_record(point_at(point, longest.distance, longest.angle), point);
}

int ramp_zigzag(tmoves& path, double top, double pass_depth, double angle) {
  if (path.empty() || path.front().kind() != trram) return 0;
  auto [room, direction] = tramp_room::from(path.front());
  const double slope = std::tan(angle);
  direction += pi;
  const bool falls = pass_depth >= geo_tolerance;
  if (falls && !(slope > 0 && room > 0 && moves_fit(pass_depth / (slope * room) + double(path.size()))))
    return fault::no_memory;

  // From the bottom upwards, since the last stroke must end where the path begins.
  tmoves strokes;
  tpoint low = element_end_point(path.front());
  for (double left = pass_depth; left >= geo_tolerance; direction += pi) {
    const double length = slope * room - geo_tolerance >= left ? left / slope : room;
    const tpoint high = point_at(low, length, direction);
    const double above = left - slope * length;
    strokes.push_back(ramp_move(position_at(high, top - above), position_at(low, top - left)));
    low = high;
    left = above;
  }
  path.erase(path.begin());
  path.insert(path.begin(), strokes.rbegin(), strokes.rend());
  return 0;
}

}  // namespace kv
