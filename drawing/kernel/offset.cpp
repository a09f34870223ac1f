#include "drawing/kernel/offset.hpp"

#include "common/geometry/elements.hpp"
#include "common/geometry/intersections.hpp"
#include "common/geometry/lines.hpp"
#include "drawing/document.hpp"
#include "drawing/kernel/closure.hpp"
#include "drawing/kernel/piece.hpp"
#include "drawing/kernel/undercuts.hpp"
#include "drawing/kernel/winding.hpp"
#include "drawing/within_memory.hpp"

#include <algorithm>
#include <cmath>
#include <numeric>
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

// A segment turns with its end; one without length keeps its direction.
void move_start(tpiece& piece, const tpoint& point) {
  start_piece_at(piece, point);
  if (!piece.is_arc && !same_point(piece.start, piece.end)) piece.angle = direction_from(piece.start, piece.end);
}
void move_end(tpiece& piece, const tpoint& point) {
  end_piece_at(piece, point);
  if (!piece.is_arc && !same_point(piece.start, piece.end)) piece.angle = direction_from(piece.start, piece.end);
}

// The offset elements one after the other, with what closes the gaps between them.
class toffset_path {
 public:
  toffset_path(double distance, bool arc_corners) : distance_(distance), arc_corners_(arc_corners) {}

  void add(const tpiece& source);
  void merge_joints();
  void drop_short() { drop_short_pieces(path_); }
  // From the last element to the first.
  void close(const tpoint& corner);
  std::vector<tpiece>& pieces() { return path_; }

 private:
  tpiece& previous() { return vanished_ ? *vanished_ : path_.back(); }
  void join(tpiece& next, const tpoint& corner);
  void go_around(const tpoint& corner, const tpoint& from, const tpoint& to);
  void meet_halfway(tpiece& next);
  void trim(tpiece& next, const tpoint& corner);
  void trim_segments(tpiece& next, const tpoint& corner);
  bool extend_to_meeting(tpiece& next, const tpoint& corner);
  bool bridge(const tpiece& next, const tpoint& corner);
  void add_bridge(const tpoint& from, const tpoint& to);

  double distance_;
  bool arc_corners_;
  std::vector<tpiece> path_;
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
  if (vanished_ || !path_.empty()) join(piece, source.start);
  vanished_.reset();
  if (vanishes) vanished_ = piece;
  else path_.push_back(piece);
}

void toffset_path::join(tpiece& next, const tpoint& corner) {
  const tpiece& before = previous();
  const double gap = point_distance(next.start, before.end);
  if (gap < smallest_corner || !arc_corners_) {
    if (gap > geo_tolerance) trim(next, corner);
    return;
  }
  const double end = piece_direction(before, true), start = piece_direction(next, false);
  const bool nearly_tangent = gap < std::abs(distance_) &&
                              (std::cos(end - start) > std::cos(pi / 180) ||
                               std::cos(direction_from(before.end, next.start) - start) < -std::cos(0.1 * pi / 180));
  const tcrossing crossing = pieces_crossing(before, next);
  const bool keeps_distance =
      crossing.count() == 1 && point_distance(corner, crossing[0]) > 0.999 * std::abs(distance_);
  if (keeps_distance) {
    move_end(previous(), crossing[0]);
    move_start(next, crossing[0]);
  } else if (nearly_tangent) {
    meet_halfway(next);
  } else {
    go_around(corner, before.end, next.start);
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

void toffset_path::trim(tpiece& next, const tpoint& corner) {
  tpiece& before = previous();
  if (has_vanished(before) || has_vanished(next)) return;
  if (!before.is_arc && !next.is_arc) return trim_segments(next, corner);
  const bool arcs = before.is_arc && next.is_arc;
  const tcrossing crossing = arcs ? pieces_crossing(next, before) : pieces_crossing(before, next);
  if (!crossing.empty()) {
    end_piece_at(before, crossing[0]);
    start_piece_at(next, crossing[0]);
  } else if (!extend_to_meeting(next, corner)) {
    bridge(next, corner);
  }
}

void toffset_path::trim_segments(tpiece& next, const tpoint& corner) {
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

bool toffset_path::bridge(const tpiece& next, const tpoint& corner) {
  const tpoint from = previous().end, to = next.start;
  const double end = piece_direction(previous(), true), start = piece_direction(next, false);
  const double turn = angle_between(end, start), along = end + turn / 2;
  const tpoint top = std::abs(turn - pi) > geo_tolerance ? point_at(corner, distance_, along - pi / 2)
                                                         : point_at(corner, std::abs(distance_), end);
  const tline across{top.x, top.y, along};
  const tmeeting first = lines_meeting({from.x, from.y, end}, across),
                 second = lines_meeting({to.x, to.y, start}, across);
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

void toffset_path::close(const tpoint& corner) {
  if (winding_of(path_, twinding::ignored) != 0) return;
  tpiece first = path_.front();
  join(first, corner);
  path_.front() = first;
}

struct tadmission {
  bool admitted = false;
  int winding = 0;
};

bool has_room(const std::vector<tpiece>& contour, double distance) {
  tbox box;
  for (const tpiece& piece : contour) extend_bounding_box(box, piece.box);
  const double width = 2 * std::abs(distance) - geo_tolerance;
  return width <= box.xmax - box.xmin && width <= box.ymax - box.ymin;
}

// Only one path can go around a contour. Where a mouth just closes, a sliver seems to wind like it.
void keep_longest(std::vector<std::vector<tpiece>>& paths, int winding) {
  const auto length = [&](const std::vector<tpiece>& path) {
    if (winding_of(path, twinding::exact) != winding) return -1.0;
    return std::accumulate(path.begin(), path.end(), 0.0,
                           [](double sum, const tpiece& piece) { return sum + piece_length(piece); });
  };
  if (paths.size() < 2) return;
  const double longest = length(*std::ranges::max_element(paths, {}, length));
  std::erase_if(paths, [&](const auto& path) { return length(path) >= 0 && length(path) < longest; });
}

std::vector<std::vector<tpiece>> offset_pieces(const std::vector<tpiece>& contour, int winding, double distance,
                                               const toffset_options& options) {
  toffset_path offset(distance, options.arc_corners);
  for (const tpiece& piece : contour) offset.add(piece);
  if (!options.arc_corners) offset.merge_joints();
  offset.drop_short();
  if (offset.pieces().empty()) return {};
  if (winding == 0) {
    trim_local_loops(offset.pieces(), options.loop_window, true);
    offset.drop_short();
    return {std::move(offset.pieces())};
  }
  offset.close(contour.front().start);
  std::vector<std::vector<tpiece>> paths;
  for (tclean_path& clean : remove_undercuts(std::move(offset.pieces()), contour, std::abs(distance))) {
    const int turns = winding_of(clean.pieces, twinding::exact);
    if (turns == 0 || (turns != winding && !options.keep_opposite_loops)) continue;
    paths.push_back(std::move(clean.pieces));
  }
  if (winding * distance > 0) keep_longest(paths, winding);
  return paths;
}

}  // namespace

tdrawing_object* offset_path(tdocument& document, tdrawing_object& contour, double distance,
                             const toffset_options& options) {
  std::vector<tpiece> pieces = pieces_of(contour.elements());
  std::erase_if(pieces, [](const tpiece& piece) { return piece.other; });
  const int winding = winding_of(pieces, twinding::exact);
  const bool outward = winding == 0 || (winding == 1 && distance >= 0) || (winding == -1 && distance <= 0);
  if (!outward && !has_room(pieces, distance)) return nullptr;
  geo_error = 0;
  tdrawing_object* last = nullptr;
  for (const auto& path : offset_pieces(pieces, winding, distance, options)) {
    last = document.create_object(last ? "UNDERCUT" : "Trajetoria 2", tt_traj);
    last->set_elements(elements_of(path, contour.elements()));
  }
  geo_error = last ? 0 : nothing_left;
  return last;
}

}  // namespace kv
