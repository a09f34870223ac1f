#include "cam/lathe/sequence/rapid_ways.hpp"

#include "cam/lathe/frame/profiles.hpp"
#include "cam/paths/work_contours.hpp"
#include "common/geometry/lines.hpp"
#include "common/records/lathe_parameters.hpp"
#include "common/records/lathe_ways.hpp"
#include "drawing/contours/path_elements.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

namespace kv {

namespace {

// Of the two contours of a casting, the one nearer to the limit is the stock.
tmoves machined_contour(const tdrawing_object& machining) {
  const auto p = tlathe_params::from(machining.parameters);
  const tdrawing_object* profile = p.base_count > 0 ? machining.derived_link() : nullptr;
  const tdrawing_object* other = profile && p.base_count > 1 ? profile->derived_link() : nullptr;
  if (other && nearest_place(*other, p.limit).distance > nearest_place(*profile, p.limit).distance) profile = other;
  tmoves moves = profile ? moves_of(*profile) : tmoves{};
  std::erase_if(moves, [](const telement& e) { return !is_path_element(e) || element_length(e) <= geo_tolerance; });
  return moves;
}

double nearest_element(const tpoint& point, const tmoves& contour) {
  double nearest = 1e37;
  for (const telement& e : contour)
    nearest = std::min(
        nearest,
        (e.kind() == accir ? nearest_on_arc(point, e.arc()) : nearest_on_segment(point, e.segment())).distance);
  return nearest;
}

// Where an element can come nearest to a line that it doesn't cross.
std::vector<tpoint> outermost_points(const telement& element, double along) {
  std::vector<tpoint> points{element_start_point(element), element_end_point(element)};
  if (element.kind() != accir) return points;
  const tarc arc = element.arc();
  for (const double side : {pi / 2, -pi / 2})
    if (const tpoint point = point_at(arc.centre, std::abs(arc.radius), along + side); point_on_arc(point, arc))
      points.push_back(point);
  return points;
}

// Of a way that doesn't cross the contour.
double distance_of_way(const tsegment& way, const tmoves& contour) {
  double nearest = std::min(nearest_element(way.start, contour), nearest_element(way.end, contour));
  for (const telement& element : contour)
    for (const tpoint& point : outermost_points(element, way.angle))
      nearest = std::min(nearest, nearest_on_segment(point, way).distance);
  return nearest;
}

// For a while, not just over a corner.
bool runs_along(const tsegment& way, double near, const tmoves& contour) {
  if (distance_of_way(way, contour) >= near) return false;
  const double length = point_distance(way.start, way.end), step = std::max(0.5, length / 1000);
  bool is_near = false;
  for (double at = 0; at < length; at += step) {
    const bool was_near = is_near;
    is_near = nearest_element(point_at(way.start, at, way.angle), contour) < near;
    if (is_near && was_near) return true;
  }
  return false;
}

// The ends of a way may lie as near to the part as the operation has brought the tool, but it must leave the part
// there. `standing` is what may still stand on the contour.
bool cuts(const tpoint& from, const tpoint& to, double radius, const tmoves& contour, double standing) {
  constexpr double touching = 0.01, end = 1;
  if (same_point(from, to)) return false;
  if (crosses_profile(from, to, contour)) return true;
  const tsegment way = segment_between(from, to);
  const double at_ends = std::min(nearest_element(from, contour), nearest_element(to, contour));
  if (distance_of_way(way, contour) < std::min(radius + standing, at_ends) - touching) return true;
  if (point_distance(from, to) <= 2 * end) return false;
  const tsegment between{point_at(from, end, way.angle), point_at(to, -end, way.angle), way.angle};
  return runs_along(between, std::min(radius, at_ends) + touching, contour);
}

bool cuts(const std::vector<tpoint>& way, const tnoses& noses, const tmoves& contour, double standing = 0) {
  if (contour.empty()) return false;
  for (std::size_t i = 1; i < way.size(); ++i)
    for (const tpoint& centre : noses.centres)
      if (cuts(way[i - 1] + centre, way[i] + centre, noses.radius, contour, standing)) return true;
  return false;
}

bool points_to_axis(const tlathe_tool& tool) {
  return tool.tool_kind == tft_sangrar ? std::sin(tool.angle) < -0.5 : orientation_vector(tool.orientation).y < 0;
}

// Whether a contour lies between a point and the open, seen by a tool that points to the axis.
bool covers(const tmoves& contour, const tpoint& point) {
  const double over_all = std::max(moves_bounds(contour).ymax, point.y) + 1;
  return crosses_profile(point, {point.x, over_all}, contour);
}

std::vector<tpoint> whole_way(const tlathe_command& way, const tpoint& from, const tpoint& to) {
  std::vector<tpoint> points = corners_of_way(way, from, to);
  points.insert(points.begin(), from);
  return points;
}

}  // namespace

void trapid_ways::begin(const tdrawing_object& machining, const tpoint& origin) {
  current_ = {.name = machining.name(),
              .contour = machined_contour(machining),
              .noses = noses_of(tlathe_params::from(machining.parameters))};
  shift_moves(current_.contour, tpoint{} - origin);
}

void trapid_ways::follow(const telement& record) {
  switch (record.kind()) {
    case trpon:
      return take_point(tpoint_record::from(record));
    case trcom:
      if (const auto command = tlathe_command::from(record); command.code <= tf_pyxc) approach_ = command;
      else if (command.code <= tf_ryxc) retreat_ = command;
      else if (command.code == tf_para) go_back();
      return;
    case trtor:
      return take_tool(tlathe_tool::from(record));
    case sgret:
    case accir:
      if (std::exchange(begins_, false)) approach(element_start_point(record));
      position_ = element_end_point(record);
      return;
    case trcfx:
      position_.reset();
      return;
    case trnulo:
      if (current_.outside && !current_.contour.empty()) turned_outside_.push_back(current_.contour);
      last_ = std::exchange(current_, {});
      return;
    default:
      return;
  }
}

// The other kind stands where the part is turned round.
void trapid_ways::take_point(const tpoint_record& point) {
  if (point.role == po_troca) {
    change_point_ = point.point;
  } else {
    stop_due_ = true;
    turned_outside_.clear();
  }
  if (tool_number_ == 0) stand_at_change_point();
}

std::vector<tsequence_warning> trapid_ways::finish() {
  go_back();
  return std::move(warnings_);
}

void trapid_ways::take_tool(const tlathe_tool& tool) {
  if (tool_number_ != 0 && (stop_due_ || tool.number != tool_number_)) go_back();
  tool_number_ = tool.number;
  stop_due_ = false;
  begins_ = true;
  current_.outside = points_to_axis(tool);
}

void trapid_ways::approach(const tpoint& start) {
  if (!position_) return;
  const std::vector<tpoint> way = whole_way(approach_, *position_, start);
  constexpr double left_by_roughing = 0.05;
  if (cuts_part(way, start, current_, left_by_roughing) || cuts(way, current_.noses, last_.contour))
    warnings_.push_back({way_in_cuts, current_.name});
}

// Without a radius of its own the tool change point lies at that of the tool.
void trapid_ways::go_back() {
  const toperation done = std::exchange(last_, {});
  if (!position_ || !change_point_) return stand_at_change_point();
  const tpoint to{change_point_->x, change_point_->y < no_value ? change_point_->y : position_->y};
  if (cuts_part(whole_way(retreat_, *position_, to), *position_, done)) warnings_.push_back({way_back_cuts, done.name});
  position_ = to;
}

// Outside it is all that was turned there before, but for what this operation goes under.
bool trapid_ways::cuts_part(const std::vector<tpoint>& way, const tpoint& of_operation, const toperation& operation,
                            double standing) const {
  if (cuts(way, operation.noses, operation.contour, standing)) return true;
  return operation.outside && std::ranges::any_of(turned_outside_, [&](const tmoves& contour) {
           return cuts(way, operation.noses, contour) && !covers(contour, of_operation);
         });
}

void trapid_ways::stand_at_change_point() {
  position_ = change_point_ && change_point_->y < no_value ? change_point_ : std::nullopt;
}

}  // namespace kv
