#include "drawing/kernel/offset.hpp"

#include "common/geometry/elements.hpp"
#include "common/geometry/intersections.hpp"
#include "common/geometry/lines.hpp"
#include "drawing/contours/path_elements.hpp"
#include "drawing/document.hpp"
#include "drawing/kernel/closure.hpp"
#include "drawing/kernel/piece.hpp"
#include "drawing/kernel/undercuts.hpp"
#include "drawing/kernel/winding.hpp"
#include "drawing/within_memory.hpp"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace kv {

namespace {

constexpr int no_room = 8, nothing_left = 256;
constexpr double smallest_corner = 0.0015;  // a smaller gap is closed by the elements themselves

tcourse course_of(const tpiece& piece) {
  return {piece.start,
          piece.end,
          piece_direction(piece, false),
          piece_direction(piece, true),
          piece.is_arc ? arc_sweep(piece.arc) : 0,
          piece.is_arc ? piece.arc.radius : 0};
}

int winding_of(const std::vector<tpiece>& path, twinding winding) { return winding_of(path, winding, course_of); }

bool has_vanished(const tpiece& piece) { return piece.is_arc && std::abs(piece.arc.radius) <= 2 * geo_tolerance; }

// A segment between neighbours that were extended past it.
bool has_turned(const tpiece& segment) {
  return !segment.is_arc && dot(segment.end - segment.start, direction_vector(segment.angle)) < 0;
}

// A segment turns with its end; one without length keeps its direction.
void move_start(tpiece& piece, const tpoint& point) {
  start_piece_at(piece, point);
  if (!piece.is_arc && !same_point(piece.start, piece.end)) piece.angle = direction_from(piece.start, piece.end);
}
void move_end(tpiece& piece, const tpoint& point) {
  end_piece_at(piece, point);
  if (!piece.is_arc && !same_point(piece.start, piece.end)) piece.angle = direction_from(piece.start, piece.end);
}

// Within one degree.
bool is_nearly_tangent(const tpiece& a, const tpiece& b) {
  return std::cos(piece_direction(a, true) - piece_direction(b, false)) > std::cos(pi / 180);
}

// Where two elements of the contour meet, with the directions in which the first ends and the second starts.
struct tcontour_corner {
  tcontour_corner(const tpoint& point, const tpiece& before, const tpiece& behind)
      : at(point), end(piece_direction(before, true)), start(piece_direction(behind, false)) {}
  double turn() const { return angle_between(end, start); }

  tpoint at;
  double end, start;
};

enum class tcorners {
  round,
  sharp,          // the elements are cut or extended to where they meet
  sharp_outside,  // only where the path turns away from the contour; elsewhere loops remain, which a closed path loses
};

// The offset elements one after the other, with what closes the gaps between them.
class toffset_path {
 public:
  toffset_path(double distance, tcorners corners) : distance_(distance), corners_(corners) {}

  void add(const tpiece& source);
  void merge_joints();
  // From the last element to the first.
  void close(const std::vector<tpiece>& contour);
  std::vector<tpiece>& pieces() { return path_; }

 private:
  tpiece& previous() { return vanished_ ? *vanished_ : path_.back(); }
  void join(tpiece& next, const tcontour_corner& corner);
  void drop_turned(const tpiece& next);
  bool is_sharp(const tcontour_corner& corner) const;
  void go_around(const tpoint& corner, const tpoint& from, const tpoint& to);
  void meet_halfway(tpiece& next);
  void trim(tpiece& next, const tcontour_corner& corner);
  void trim_segments(tpiece& next, const tcontour_corner& corner);
  bool cut_at_crossing(tpiece& next);
  bool extend_to_meeting(tpiece& next, const tpoint& corner);
  bool bridge(const tpiece& next, const tcontour_corner& corner);
  void add_bridge(const tpoint& from, const tpoint& to);

  double distance_;
  tcorners corners_;
  std::vector<tpiece> path_;
  std::optional<tpiece> source_before_;
  std::optional<tpiece> vanished_;  // the arc before, when the offset made a point of it
};

void toffset_path::add(const tpiece& source) {
  tpiece piece = source;
  bool vanishes = false;
  if (!piece.is_arc) {
    const tpoint right = distance_ * tpoint{std::sin(piece.angle), -std::cos(piece.angle)};
    piece = piece_of(tsegment{piece.start + right, piece.end + right, piece.angle});
  } else {
    tarc arc = piece.arc;
    const double radius = arc.radius + distance_;
    vanishes = sign_tol(radius) == 0;
    const bool inverted = !vanishes && sign_tol(radius) != sign_tol(arc.radius);
    if (inverted) {
      arc.start_angle = normalize_angle(arc.start_angle + pi);
      arc.end_angle = normalize_angle(arc.end_angle + pi);
    }
    arc.radius = vanishes ? sign_tol(arc.radius) * geo_tolerance : inverted ? -radius : radius;
    piece = piece_of(arc);
    piece.inverted = inverted;
    if (vanishes) piece.start = piece.end = arc.centre;
  }
  piece.source = source.source;
  if (corners_ == tcorners::sharp) drop_turned(piece);
  // Elements that are always extended may have turned round at the corner before, and go on from there.
  const bool may_have_turned = corners_ == tcorners::sharp && !vanished_ && !vanishes;
  if (source_before_ && may_have_turned) join(piece, {source.start, previous(), piece});
  else if (source_before_) join(piece, {source.start, *source_before_, source});
  source_before_ = source;
  vanished_.reset();
  if (vanishes) vanished_ = piece;
  else path_.push_back(piece);
}

// Where the next element continues one that turned round, no corner would show that.
void toffset_path::drop_turned(const tpiece& next) {
  while (!vanished_ && path_.size() > 1 && has_turned(path_.back()) && is_nearly_tangent(path_.back(), next))
    path_.pop_back();
}

bool toffset_path::is_sharp(const tcontour_corner& corner) const {
  if (corners_ != tcorners::sharp_outside) return corners_ == tcorners::sharp;
  return corner.turn() * distance_ > 0 || pi - std::abs(corner.turn()) < geo_tolerance;
}

void toffset_path::join(tpiece& next, const tcontour_corner& corner) {
  const tpiece& before = previous();
  const double gap = point_distance(next.start, before.end);
  if (gap < smallest_corner || is_sharp(corner)) {
    if (gap > geo_tolerance) trim(next, corner);
    return;
  }
  const double way = direction_from(before.end, next.start) - piece_direction(next, false);
  const bool starts_behind = std::cos(way) < -std::cos(0.1 * pi / 180);
  // A corner of one degree opens a gap of a 57th of the distance.
  const bool nearly_tangent = gap < std::abs(distance_) / 50 && (is_nearly_tangent(before, next) || starts_behind);
  const tcrossing crossing = pieces_crossing(before, next);
  const bool keeps_distance =
      crossing.count() == 1 && point_distance(corner.at, crossing[0]) > 0.999 * std::abs(distance_);
  if (keeps_distance) {
    move_end(previous(), crossing[0]);
    move_start(next, crossing[0]);
  } else if (nearly_tangent) {
    meet_halfway(next);
  } else {
    go_around(corner.at, before.end, next.start);
  }
}

void toffset_path::go_around(const tpoint& corner, const tpoint& from, const tpoint& to) {
  const double start = direction_from(corner, from), end = direction_from(corner, to);
  double sweep = end - start;
  if (std::abs(sweep) > pi) sweep = normalize_angle(sweep);
  if (std::abs(std::abs(sweep) - pi) < geo_tolerance) sweep = std::copysign(sweep, distance_);
  const int side = sign_tol(sweep);
  tpiece arc = piece_of(tarc{corner, start, end, side == 0 ? distance_ : side * std::abs(distance_)});
  arc.joint = arc.plain = true;
  path_.push_back(arc);
}

void toffset_path::meet_halfway(tpiece& next) {
  tpiece& before = previous();
  const tpoint middle = middle_of(next.start, before.end);
  if (before.is_arc) bend_piece(before, before.start, piece_midpoint(before), middle);
  else move_end(before, middle);
  if (next.is_arc) bend_piece(next, middle, piece_midpoint(next), next.end);
  else move_start(next, middle);
}

void toffset_path::trim(tpiece& next, const tcontour_corner& corner) {
  const tpiece& before = previous();
  const bool inverted = corners_ != tcorners::sharp && (before.inverted || next.inverted);
  if (!inverted && !has_vanished(before) && !has_vanished(next)) {
    if (!before.is_arc && !next.is_arc) return trim_segments(next, corner);
    if (cut_at_crossing(next) || extend_to_meeting(next, corner.at)) return;
  }
  if (!bridge(next, corner)) add_bridge(before.end, next.start);
}

bool toffset_path::cut_at_crossing(tpiece& next) {
  tpiece& before = previous();
  const bool arcs = before.is_arc && next.is_arc;
  const tcrossing crossing = arcs ? pieces_crossing(next, before) : pieces_crossing(before, next);
  if (crossing.empty()) return false;
  end_piece_at(before, crossing[0]);
  start_piece_at(next, crossing[0]);
  return true;
}

void toffset_path::trim_segments(tpiece& next, const tcontour_corner& corner) {
  tpiece& before = previous();
  const tmeeting meeting = segments_meeting(before.segment(), next.segment(), true, true);
  const auto is_ahead = [&](const tpoint& point) {
    return std::abs(angle_between(before.angle, direction_from(before.start, point))) < geo_tolerance;
  };
  if (!meeting.points.empty() && is_ahead(meeting.points[0])) {
    move_end(before, meeting.points[0]);
    start_piece_at(next, meeting.points[0]);
  } else if (!bridge(next, corner)) {
    move_end(before, next.start);
  }
}

bool toffset_path::extend_to_meeting(tpiece& next, const tpoint& corner) {
  tpiece& before = previous();
  const tmeeting meeting = !before.is_arc ? segment_arc_meeting(before.segment(), next.arc, true, true)
                           : !next.is_arc ? segment_arc_meeting(next.segment(), before.arc, true, true)
                                          : arcs_meeting(before.arc, next.arc, true, true);
  std::vector<tpoint> candidates(meeting.points.begin(), meeting.points.end());
  const auto cross_elsewhere = [&](const tpoint& joint) {
    tpiece a = before, b = next;
    move_end(a, joint);
    move_start(b, joint);
    return !pieces_crossing(b, a, true).empty();
  };
  const auto off = [&](const tpoint& point) { return std::abs(point_distance(corner, point) - std::abs(distance_)); };
  if (candidates.size() == 2) std::erase_if(candidates, cross_elsewhere);
  if (candidates.empty()) return false;
  const tpoint joint = *std::ranges::min_element(candidates, {}, off);
  if (point_distance(corner, joint) >= 2 * std::abs(distance_)) return false;
  move_end(before, joint);
  move_start(next, joint);
  return true;
}

bool toffset_path::bridge(const tpiece& next, const tcontour_corner& corner) {
  const tpoint from = previous().end, to = next.start;
  const double along = corner.end + corner.turn() / 2;
  const tpoint top = std::abs(corner.turn() - pi) > geo_tolerance
                         ? point_at(corner.at, distance_, along - pi / 2)
                         : point_at(corner.at, std::abs(distance_), corner.end);
  const tline across{top.x, top.y, along};
  const tmeeting first = lines_meeting({from.x, from.y, corner.end}, across),
                 second = lines_meeting({to.x, to.y, corner.start}, across);
  if (first.error || second.error) return false;
  add_bridge(from, first.points[0]);
  add_bridge(first.points[0], second.points[0]);
  add_bridge(second.points[0], to);
  return true;
}

void toffset_path::add_bridge(const tpoint& from, const tpoint& to) {
  if (same_point(from, to)) return;
  tpiece piece = piece_of(tsegment{from, to, direction_from(from, to)});
  piece.joint = piece.plain = true;
  path_.push_back(piece);
}

void toffset_path::merge_joints() {
  std::vector<tpiece> merged;
  for (const tpiece& piece : path_) {
    const bool last = &piece == &path_.back();
    const bool at_joint = !merged.empty() && (merged.back().joint || piece.joint);
    if (last || !at_joint || !merge_pieces(merged.back(), piece)) merged.push_back(piece);
  }
  for (tpiece& piece : merged) piece.joint = false;
  path_ = std::move(merged);
}

void toffset_path::close(const std::vector<tpiece>& contour) {
  if (winding_of(path_, twinding::ignored) != 0) return;
  tpiece first = path_.front();
  join(first, {contour.front().start, contour.back(), contour.front()});
  path_.front() = first;
}

// The segments and arcs of a contour.
struct tsource {
  explicit tsource(const tdrawing_object& contour) : elements(contour.elements().begin(), contour.elements().end()) {
    std::erase_if(elements, [](const telement& element) { return !is_path_element(element); });
    pieces = pieces_of(elements);
    winding = winding_of(pieces, twinding::exact);
  }
  bool is_outward(double distance) const { return winding * distance > 0 && winding != -2; }
  // Inward nothing is left when the contour is narrower than the tool.
  bool has_room_for(double distance) const {
    if (winding == 0 || distance == 0 || is_outward(distance)) return true;
    const tbox box = path_bounds(pieces);
    const double width = 2 * std::abs(distance) - geo_tolerance;
    return width <= box.xmax - box.xmin && width <= box.ymax - box.ymin;
  }

  std::vector<telement> elements;
  std::vector<tpiece> pieces;
  int winding = 0;
};

// In a slot that the tool just fits into, it moves there and back. That path winds neither way: inside a contour it
// belongs to the others, outside it is a mouth that closes.
bool is_flat(const tclean_path& path) {
  return std::abs(path_area(path.pieces)) < geo_tolerance * path_length(path.pieces);
}

std::vector<tclean_path> offset_pieces(const tsource& source, double distance, const toffset_options& options) {
  const tcorners corners = options.arc_corners   ? tcorners::round
                           : source.winding == 0 ? tcorners::sharp
                                                 : tcorners::sharp_outside;
  toffset_path offset(distance, corners);
  for (const tpiece& piece : source.pieces) offset.add(piece);
  if (!options.arc_corners) offset.merge_joints();
  if (offset.pieces().empty()) return {};
  if (source.winding == 0) {
    drop_short_pieces(offset.pieces());
    trim_undercuts(offset.pieces(), options.loop_window, source.pieces, std::abs(distance));
    drop_short_pieces(offset.pieces());
    if (offset.pieces().empty()) return {};
    return {{.pieces = std::move(offset.pieces())}};
  }
  offset.close(source.pieces);
  std::vector<tclean_path> paths = remove_undercuts(std::move(offset.pieces()), source.pieces, std::abs(distance));
  std::erase_if(paths, [](const tclean_path& path) { return winding_of(path.pieces, twinding::ignored) == 0; });
  for (tclean_path& path : paths) {
    const bool flat = source.winding != -2 && is_flat(path);
    path.opposite = flat ? source.is_outward(distance) : winding_of(path.pieces, twinding::exact) != source.winding;
  }
  if (!options.keep_opposite_loops) std::erase_if(paths, [](const tclean_path& path) { return path.opposite; });
  // The tips of sharp corners may reach across the path: then one side cuts into what lies behind the other.
  const bool lost = paths.empty() && source.is_outward(distance);
  if (!options.arc_corners && (lost || gouge(paths, source.pieces, std::abs(distance)))) {
    toffset_options rounded = options;
    rounded.arc_corners = true;
    return offset_pieces(source, distance, rounded);
  }
  return paths;
}

// What the generators find in the parameters of a path.
tparameters path_parameters(const tdrawing_object& contour, bool opposite, const toffset_options& options) {
  tparameters parameters;
  parameters.put<std::uint8_t>(1, options.keep_opposite_loops != opposite);
  parameters.put<std::uint8_t>(2, contour.parameters.get<std::uint8_t>(2));
  parameters.put<std::uint8_t>(3, 1);
  parameters.put<std::int32_t>(4, contour.id());
  return parameters;
}

std::vector<telement> path_elements(const tclean_path& clean, const tsource& source) {
  std::vector<telement> elements = elements_of(clean.pieces, source.elements);
  for (telement& element : elements) {
    clear_element_flag(element, flag_removal | flag_joint | flag_inverted_arc);
    select_element(element);
    if (source.winding != 0) set_element_word51(element, 0);
  }
  return elements;
}

bool create_path(tdocument& document, const tdrawing_object& contour, const tsource& source, const tclean_path& clean,
                 const toffset_options& options) {
  tdrawing_object* path = document.create_object(clean.level == 1 ? "Trajetoria 2" : "UNDERCUT", tt_traj);
  if (!path || !within_memory([&] { path->set_elements(path_elements(clean, source)); })) return false;
  path->parameters = path_parameters(contour, clean.opposite, options);
  if (options.keep_level) path->level = contour.level;
  return true;
}

void unselect(tdrawing_object& contour) {
  for (int i = 1; i <= contour.element_count(); ++i) {
    telement element = contour.get_element(i);
    if (!is_element_selected(element)) continue;
    unselect_element(element);
    contour.put_element(i, element);
  }
}

}  // namespace

tdrawing_object* offset_path(tdocument& document, tdrawing_object& contour, double distance,
                             const toffset_options& options) {
  std::optional<tsource> source;
  std::vector<tclean_path> paths;
  const bool enough_memory = within_memory([&] {
    source.emplace(contour);
    if (source->has_room_for(distance)) paths = offset_pieces(*source, distance, options);
  });
  if (enough_memory && !source->has_room_for(distance)) return nullptr;
  unselect(contour);

  const int before = document.object_count();
  const auto create = [&](const tclean_path& path) { return create_path(document, contour, *source, path, options); };
  const bool created = enough_memory && std::ranges::all_of(paths, create);
  geo_error = !created ? no_room : paths.empty() ? nothing_left : 0;
  if (geo_error != 0) {
    while (document.object_count() > before) document.delete_object(document.object_count());
    return nullptr;
  }
  if (options.with_undo) {
    document.push_undo(ou_constr);
    for (int i = before + 1; i <= document.object_count(); ++i)
      document.object_at(i)->operation_number = document.operation_number();
  }
  return document.object_at(document.object_count());
}

}  // namespace kv
