#include "drawing/kernel/piece.hpp"

#include "common/geometry/arcs.hpp"
#include "common/geometry/elements.hpp"
#include "common/geometry/intersections.hpp"
#include "drawing/kernel/winding.hpp"

#include <algorithm>
#include <cmath>

namespace kv {

namespace {
void measure(tpiece& piece) {
  if (piece.is_arc) {
    const tarc_ends ends = arc_end_points(piece.arc);
    piece.start = ends.start;
    piece.end = ends.end;
    piece.box = arc_bounds(piece.arc, ends);
  } else {
    const auto& [a, b] = std::pair(piece.start, piece.end);
    piece.box = {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
  }
}

// Whether a segment plainly keeps to one side of another one's line, which is cheaper to see than where they meet.
bool lies_beside(const tpiece& segment, const tpiece& other) {
  constexpr double plainly = 0.001 * 0.001;
  const tpoint way = other.end - other.start;
  const double start = cross(way, segment.start - other.start), end = cross(way, segment.end - other.start);
  return start * end > 0 && std::min(start * start, end * end) > plainly * dot(way, way);
}
}  // namespace

tpiece piece_of(const tsegment& segment) {
  tpiece piece{.start = segment.start, .end = segment.end, .angle = segment.angle};
  measure(piece);
  return piece;
}

tpiece piece_of(const tarc& arc) {
  tpiece piece{.is_arc = true, .arc = arc};
  measure(piece);
  return piece;
}

tpiece piece_of(const telement& element) {
  if (element.kind() == sgret) return piece_of(element.segment());
  if (element.kind() == accir) return piece_of(element.arc());
  return {.other = true};
}

telement element_of(const tpiece& piece, std::span<const telement> source) {
  telement element = piece.source < 0 ? telement{} : source[static_cast<std::size_t>(piece.source)];
  if (piece.other) return element;
  element.set_kind(piece.is_arc ? accir : sgret);
  if (piece.is_arc) element.set_arc(piece.arc);
  else element.set_segment(piece.segment());
  element.set_box(piece.box);
  if (piece.plain) {
    set_element_flags(element, flag_selected);
    element.set_colour(trajet_c);
    element.set_line_style(1);
  }
  return element;
}

std::vector<tpiece> pieces_of(std::span<const telement> contour) {
  std::vector<tpiece> pieces;
  pieces.reserve(contour.size());
  for (const telement& element : contour) {
    pieces.push_back(piece_of(element));
    pieces.back().source = static_cast<int>(pieces.size()) - 1;
  }
  return pieces;
}

std::vector<telement> elements_of(const std::vector<tpiece>& pieces, std::span<const telement> source) {
  std::vector<telement> elements;
  elements.reserve(pieces.size());
  for (const tpiece& piece : pieces) elements.push_back(element_of(piece, source));
  return elements;
}

void start_piece_at(tpiece& piece, const tpoint& point) {
  if (piece.is_arc) piece.arc.start_angle = direction_from(piece.arc.centre, point);
  else piece.start = point;
  measure(piece);
}

void end_piece_at(tpiece& piece, const tpoint& point) {
  if (piece.is_arc) piece.arc.end_angle = direction_from(piece.arc.centre, point);
  else piece.end = point;
  measure(piece);
}

bool bend_piece(tpiece& arc, const tpoint& start, const tpoint& between, const tpoint& end) {
  arc_through_three_points(start, between, end);
  if (geo_construction.empty()) return false;
  arc.arc = geo_construction[0].arc();
  measure(arc);
  return true;
}

bool merge_pieces(tpiece& first, const tpiece& second) {
  if (first.is_arc != second.is_arc) return false;
  tsegment segment = first.segment();
  if (first.is_arc ? !merge_arcs(first.arc, second.arc) : !merge_segments(segment, second.segment())) return false;
  first.end = second.end;
  measure(first);
  return true;
}

double piece_length(const tpiece& piece) {
  if (!piece.is_arc) return point_distance(piece.start, piece.end);
  const tpoint chord = piece.end - piece.start;
  return dot(chord, chord) > geo_tolerance || arc_is_open(piece.arc, geo_tolerance)
             ? std::abs(arc_sweep(piece.arc) * piece.arc.radius)
             : 0;
}

double path_length(std::span<const tpiece> path) {
  double length = 0;
  for (const tpiece& piece : path) length += piece_length(piece);
  return length;
}

tbox path_bounds(std::span<const tpiece> path) {
  tbox box;
  for (const tpiece& piece : path) extend_bounding_box(box, piece.box);
  return box;
}

double path_area(std::span<const tpiece> path) {
  double twice = 0;
  for (const tpiece& piece : path) {
    const double sweep = piece.is_arc ? arc_sweep(piece.arc) : 0;
    const double bulge = piece.is_arc ? piece.arc.radius * piece.arc.radius * (sweep - std::sin(sweep)) : 0;
    twice += cross(piece.start, piece.end) + bulge;
  }
  return twice / 2;
}

int path_winding(const std::vector<tpiece>& path, twinding winding) {
  if (winding == twinding::ignored) return path.size() >= 2 && same_point(path.front().start, path.back().end);
  return winding_of(path, winding, [](const tpiece& piece) {
    return tcourse{piece.start,
                   piece.end,
                   piece_direction(piece, false),
                   piece_direction(piece, true),
                   piece.is_arc ? arc_sweep(piece.arc) : 0,
                   piece.is_arc ? piece.arc.radius : 0};
  });
}

tpoint piece_point_at(const tpiece& piece, double t) {
  if (!piece.is_arc) return piece.start + t * (piece.end - piece.start);
  return point_at(piece.arc.centre, std::abs(piece.arc.radius), piece.arc.start_angle + t * arc_sweep(piece.arc));
}

double piece_direction(const tpiece& piece, bool at_end) {
  if (!piece.is_arc) return piece.angle;
  return normalize_angle((at_end ? piece.arc.end_angle : piece.arc.start_angle) + sign_tol(piece.arc.radius) * pi / 2);
}

tnearest nearest_on_piece(const tpoint& point, const tpiece& piece) {
  return piece.is_arc ? nearest_on_arc(point, piece.arc, {piece.start, piece.end})
                      : nearest_on_segment(point, piece.segment());
}

tmeeting pieces_meeting(const tpiece& a, const tpiece& b, bool extended) {
  if (a.is_arc && b.is_arc) return arcs_meeting(a.arc, b.arc, extended, extended);
  if (a.is_arc) return segment_arc_meeting(b.segment(), a.arc, extended, extended);
  if (b.is_arc) return segment_arc_meeting(a.segment(), b.arc, extended, extended);
  return segments_meeting(a.segment(), b.segment(), extended, extended);
}

tcrossing pieces_crossing(const tpiece& a, const tpiece& b, bool skip_start) {
  if (a.other || b.other) return {};
  if (!a.is_arc && !b.is_arc) {
    if (lies_beside(a, b) || lies_beside(b, a)) return {};
    return segments_crossing(a.segment(), b.segment());
  }
  const tmeeting meeting = pieces_meeting(a, b, false);
  tcrossing crossing;
  for (const tpoint& point : meeting.points)
    if (!skip_start || !same_point(point, a.start)) crossing.append(point);
  const bool in_order = crossing.count() < 2 || !a.is_arc ||
                        arc_turn_to_point(a.arc, crossing[0]) <= arc_turn_to_point(a.arc, crossing[1]);
  return in_order ? crossing : tcrossing{crossing[1], crossing[0]};
}

}  // namespace kv
