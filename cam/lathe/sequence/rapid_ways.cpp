#include "cam/lathe/sequence/rapid_ways.hpp"

#include "cam/lathe/frame/profiles.hpp"
#include "cam/lathe/frame/tool_direction.hpp"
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

// A face, and a groove in it, count neither outside nor in a bore.
int pointing_of(const tlathe_params& p) {
  const double up = p.kind == ut_face ? 0 : tip_direction(p).y;
  return up < -0.5 ? -1 : up > 0.5 ? 1 : 0;
}

// Whether a contour lies between a point and the open, from where the tool points.
bool covers(const tmoves& contour, const tpoint& point, int pointing) {
  const tbox box = moves_bounds(contour);
  const double over_all = pointing < 0 ? std::max(box.ymax, point.y) + 1 : std::min(box.ymin, point.y) - 1;
  return crosses_profile(point, {point.x, over_all}, contour);
}

tpoint chuck_end(const tmoves& contour) {
  const tpoint start = start_of(contour), end = end_of(contour);
  return end.x < start.x ? end : start;
}

// Beside a groove in a bore the bore goes on.
tmoves with_bore(tmoves groove) {
  constexpr double beside = 5;
  if (start_of(groove).x < end_of(groove).x) groove = reversed_moves(groove);
  groove.insert(groove.begin(), line_move(start_of(groove) + tpoint{beside, 0}, start_of(groove)));
  groove.push_back(line_move(end_of(groove), end_of(groove) - tpoint{beside, 0}));
  return groove;
}

// A wall up to the corner of the bar, and on to the chuck; none where the contour ends at its surface.
tmoves bar_behind(const tpoint& end, const tpoint& corner, int pointing) {
  constexpr double long_enough = 1000;
  if (pointing * (end.y - corner.y) <= geo_tolerance) return {};
  const tpoint edge{end.x, corner.y};
  return {line_move(end, edge), line_move(edge, edge - tpoint{long_enough, 0})};
}

bool end_together(const tmoves& contour, const tmoves& other) {
  constexpr double same_place = 0.01;
  return !contour.empty() && !other.empty() && point_distance(chuck_end(contour), chuck_end(other)) < same_place;
}

// What goes on from there, at least as deep, leaves the bar standing behind itself.
void cut_bar(tmoves& bar, const tbox& cut, int pointing) {
  if (bar.empty()) return;
  const tpoint end = start_of(bar);
  const double left_standing = pointing < 0 ? cut.ymin - end.y : end.y - cut.ymax;
  if (cut.xmin < end.x - geo_tolerance && cut.xmax > end.x - geo_tolerance && left_standing < geo_tolerance)
    bar = bar_behind({cut.xmin, end.y}, end_of(bar), pointing);
}

// From corner to corner: a cut-off has no contour.
tmoves slot_of(const tlathe_params& p) {
  return {line_move({p.cutoff_position, p.initial_radius}, {p.cutoff_position - p.width, p.final_radius})};
}

tmoves face_of(const tlathe_params& p) {
  const double inwards = p.initial_radius > p.final_radius ? 1 : -1;
  return {line_move({p.start_x, p.initial_radius - inwards * std::abs(p.face_corner)}, {p.start_x, p.final_radius})};
}

std::vector<tpoint> whole_way(const tlathe_command& way, const tpoint& from, const tpoint& to) {
  std::vector<tpoint> points = corners_of_way(way, from, to);
  points.insert(points.begin(), from);
  return points;
}

bool crosses(const std::vector<tpoint>& way, const tnoses& noses, const tmoves& contour) {
  for (std::size_t i = 1; i < way.size(); ++i)
    for (const tpoint& centre : noses.centres)
      if (crosses_profile(way[i - 1] + centre, way[i] + centre, contour)) return true;
  return false;
}

}  // namespace

void trapid_ways::begin(const tdrawing_object& machining, const tpoint& origin) {
  const auto p = tlathe_params::from(machining.parameters);
  const tpoint way = tpoint{} - origin;
  const bool is_face = p.kind == ut_face;
  current_ = {.name = machining.name(),
              .contour = is_face ? face_of(p) : machined_contour(machining),
              .noses = noses_of(p),
              .pointing = pointing_of(p)};
  tmoves cut = p.kind == ut_corte ? slot_of(p) : current_.contour;
  for (tmoves* moves : {&current_.contour, &cut}) shift_moves(*moves, way);
  current_.cut = moves_bounds(cut);
  if (is_face || current_.contour.empty()) return;
  if (p.kind == ut_desb && p.base_count == 1) current_.bar_corner = p.limit + way;
  const bool in_bore = current_.pointing * start_of(current_.contour).y > 0;
  current_.walls = p.kind == ut_sang && in_bore ? with_bore(current_.contour) : current_.contour;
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
      return take_cycle(tlathe_cycle::from(record));
    case trnulo:
      return end_operation();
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
    turned_.clear();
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
}

// A thread begins and ends before its start, as far from its wall as it is deep. Of the other cycles, and of a thread
// outside, the way isn't known.
void trapid_ways::take_cycle(const tlathe_cycle& cycle) {
  begins_ = false;
  if (cycle.cycle != cfx_roscar || !cycle.internal) return position_.reset();
  const double before = cycle.start > cycle.end ? cycle.approach : -cycle.approach;
  const tpoint start{cycle.start + before, cycle.internal_diameter - cycle.external_diameter / 2.0};
  approach(start);
  position_ = start;
}

void trapid_ways::end_operation() {
  last_ = std::exchange(current_, {});
  if (last_.pointing == 0) return;
  tturned turned{.contour = last_.contour, .cut = last_.cut, .pointing = last_.pointing};
  if (last_.bar_corner) turned.bar = bar_behind(chuck_end(last_.contour), *last_.bar_corner, last_.pointing);
  for (tturned& before : turned_) {
    if (before.pointing != turned.pointing) continue;
    cut_bar(before.bar, turned.cut, turned.pointing);
    cut_bar(turned.bar, before.cut, turned.pointing);
  }
  turned_.push_back(std::move(turned));
}

void trapid_ways::approach(const tpoint& start) {
  if (!position_) return;
  const std::vector<tpoint> way = whole_way(approach_, *position_, start);
  constexpr double left_by_roughing = 0.05;
  // On its way out of the bar a tool has cut itself free.
  const bool enters_bar = std::ranges::any_of(turned_, [&](const tturned& before) {
    return before.pointing == current_.pointing && end_together(current_.contour, before.contour) &&
           crosses(way, current_.noses, before.bar);
  });
  if (enters_bar || cuts_part(way, start, current_, left_by_roughing) || cuts(way, current_.noses, last_.contour))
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

// Of what was turned before from the same side all counts, but for what this operation goes under.
bool trapid_ways::cuts_part(const std::vector<tpoint>& way, const tpoint& of_operation, const toperation& operation,
                            double standing) const {
  if (cuts(way, operation.noses, operation.walls, standing)) return true;
  return operation.pointing != 0 && std::ranges::any_of(turned_, [&](const tturned& before) {
           if (before.pointing != operation.pointing) return false;
           return cuts(way, operation.noses, before.contour) && !covers(before.contour, of_operation, before.pointing);
         });
}

void trapid_ways::stand_at_change_point() {
  position_ = change_point_ && change_point_->y < no_value ? change_point_ : std::nullopt;
}

}  // namespace kv
