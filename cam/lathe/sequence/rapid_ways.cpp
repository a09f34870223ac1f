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

tnoses noses_of(const tlathe_tool& tool) {
  const double radius = tool.nose_radius;
  if (tool.tool_kind != tft_sangrar)
    return {{tool.centred ? tpoint{} : -radius * orientation_vector(tool.orientation)}, radius};
  const double angle = exact_angle(tool.angle);
  const tpoint across = (tool.mirrored ? 1 : -1) * direction_vector(angle + pi / 2);
  const tpoint first = -radius * direction_vector(angle) - (tool.centred ? tool.width / 2 : 0) * across;
  return {{first + radius * across, first + (tool.width - radius) * across}, radius};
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

// The ends of a way may lie as near to the part as the operation has brought the tool.
bool cuts(const tpoint& from, const tpoint& to, double radius, const tmoves& contour) {
  constexpr double touching = 0.01;
  if (same_point(from, to)) return false;
  if (crosses_profile(from, to, contour)) return true;
  const tsegment way = segment_between(from, to);
  const double needed = std::min({radius, nearest_element(from, contour), nearest_element(to, contour)}) - touching;
  return std::ranges::any_of(contour, [&](const telement& element) {
    return std::ranges::any_of(outermost_points(element, way.angle),
                               [&](const tpoint& point) { return nearest_on_segment(point, way).distance < needed; });
  });
}

bool cuts(const std::vector<tpoint>& way, const tnoses& noses, const tmoves& contour) {
  if (contour.empty()) return false;
  for (std::size_t i = 1; i < way.size(); ++i)
    for (const tpoint& centre : noses.centres)
      if (cuts(way[i - 1] + centre, way[i] + centre, noses.radius, contour)) return true;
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
  current_ = {.name = machining.name(), .contour = machined_contour(machining)};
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
  current_.noses = noses_of(tool);
  current_.outside = points_to_axis(tool);
}

void trapid_ways::approach(const tpoint& start) {
  if (!position_) return;
  const std::vector<tpoint> way = whole_way(approach_, *position_, start);
  if (cuts_part(way, start, current_) || cuts(way, current_.noses, last_.contour))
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
bool trapid_ways::cuts_part(const std::vector<tpoint>& way, const tpoint& of_operation,
                            const toperation& operation) const {
  if (cuts(way, operation.noses, operation.contour)) return true;
  return operation.outside && std::ranges::any_of(turned_outside_, [&](const tmoves& contour) {
           return cuts(way, operation.noses, contour) && !covers(contour, of_operation);
         });
}

void trapid_ways::stand_at_change_point() {
  position_ = change_point_ && change_point_->y < no_value ? change_point_ : std::nullopt;
}

}  // namespace kv
