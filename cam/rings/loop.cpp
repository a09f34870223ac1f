#include "cam/rings/loop.hpp"

#include "cam/paths/work_contours.hpp"
#include "common/geometry/intersections.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

namespace kv {

namespace {

constexpr double touching = 1e-4;

std::vector<tpiece> with_length(std::vector<tpiece> pieces) {
  std::erase_if(pieces, [](const tpiece& piece) { return piece.other || !(piece_length(piece) > geo_tolerance); });
  for (tpiece& piece : pieces)
    if (!piece.is_arc) piece.angle = direction_from(piece.start, piece.end);
  return pieces;
}

double angle_along(const tarc& arc, double way) { return normalize_angle(arc.start_angle + way / arc.radius); }

tpoint point_along(const tpiece& piece, double way, double length) {
  return way <= 0 ? piece.start : way >= length ? piece.end : piece_point_at(piece, way / length);
}

tpiece part_of(const tpiece& piece, double from, double to, double length) {
  if (from <= 0 && to >= length) return piece;
  if (!piece.is_arc)
    return tpiece(tsegment{point_along(piece, from, length), point_along(piece, to, length), piece.angle});
  tarc arc = piece.arc;
  if (from > 0) arc.start_angle = angle_along(piece.arc, from);
  if (to < length) arc.end_angle = angle_along(piece.arc, to);
  return tpiece(arc);
}

// What a piece adds to the winding about a point: its chord by a ray to the right, an arc also by what lies between
// the two. A point on the chord counts as a little to the right of and above where it is.
int winding_by(const tpiece& piece, const tpoint& end, const tpoint& point) {
  const tpoint chord = end - piece.start;
  double left = cross(chord, point - piece.start);
  if (left == 0) left = chord.y != 0 ? -chord.y : chord.x;
  int winding = 0;
  if (piece.start.y <= point.y && point.y < end.y && left > 0) ++winding;
  if (end.y <= point.y && point.y < piece.start.y && left < 0) --winding;
  const double radius = piece.arc.radius;
  if (piece.is_arc && left * radius < 0 && point_distance(point, piece.arc.centre) < std::abs(radius))
    winding += radius > 0 ? 1 : -1;
  return winding;
}

}  // namespace

tloop::tloop(std::vector<tpiece> pieces)
    : pieces_(with_length(std::move(pieces))), starts_{0}, boxes_(pieces_), box_(path_bounds(pieces_)) {
  starts_.reserve(pieces_.size() + 1);
  double twice_area = 0;
  for (std::size_t i = 0; i < pieces_.size(); ++i) {
    const tpiece& piece = pieces_[i];
    starts_.push_back(starts_.back() + piece_length(piece));
    // From its own start and over its gaps: far from the origin, these would outweigh a thin loop.
    const tpoint origin = pieces_.front().start, end = pieces_[(i + 1) % pieces_.size()].start;
    const double sweep = piece.is_arc ? arc_sweep(piece.arc) : 0;
    twice_area +=
        cross(piece.start - origin, end - origin) + piece.arc.radius * piece.arc.radius * (sweep - std::sin(sweep));
  }
  if (std::abs(twice_area) > 2 * geo_tolerance * length()) sense_ = twice_area > 0 ? 1 : -1;
}

std::size_t tloop::piece_at(double place) const {
  return static_cast<std::size_t>(std::upper_bound(starts_.begin() + 1, starts_.end() - 1, place) - starts_.begin()) -
         1;
}

tpoint tloop::point(double place) const {
  const std::size_t i = piece_at(place);
  return point_along(pieces_[i], place - starts_[i], starts_[i + 1] - starts_[i]);
}

double tloop::direction(double place) const {
  const std::size_t i = piece_at(place);
  const tpiece& piece = pieces_[i];
  if (!piece.is_arc) return piece.angle;
  return normalize_angle(piece_direction(piece, false) + (place - starts_[i]) / piece.arc.radius);
}

double tloop::place_of(std::size_t i, const tpoint& point) const {
  const tpiece& piece = pieces_[i];
  const double length = starts_[i + 1] - starts_[i];
  double way = piece.is_arc ? arc_turn_to_point(piece.arc, point) * std::abs(piece.arc.radius)
                            : dot(point - piece.start, piece.end - piece.start) / length;
  if (way > length && point_distance(point, piece.start) < point_distance(point, piece.end)) way = 0;
  return way >= length ? starts_[i + 1] : starts_[i] + std::max(way, 0.0);
}

double tloop::snapped(double place) const {
  constexpr double crumb = 0.0005;
  const std::size_t i = piece_at(place);
  return place - starts_[i] < crumb ? starts_[i] : starts_[i + 1] - place < crumb ? starts_[i + 1] : place;
}

std::optional<tloop_place> tloop::nearest(const tpoint& point, double reach) const {
  std::optional<tloop_place> found;
  for (std::size_t i = next_in(box_around(point, reach), 0); i < pieces_.size();
       i = next_in(box_around(point, reach), i + 1)) {
    const tnearest on_piece = nearest_on_piece(point, pieces_[i]);
    if (!(found ? is_shorter(on_piece.distance, reach) : on_piece.distance <= reach)) continue;
    found = {place_of(i, on_piece.point), on_piece.distance};
    reach = on_piece.distance;
  }
  return found;
}

int tloop::winding(const tpoint& point) const {
  const tbox ray = widened({point.x, point.y, std::max(point.x, box_.xmax), point.y}, 0.01);
  int winding = 0;
  for (std::size_t i = next_in(ray, 0); i < pieces_.size(); i = next_in(ray, i + 1))
    winding += winding_by(pieces_[i], pieces_[(i + 1) % pieces_.size()].start, point);
  return winding;
}

void tloop::append_stretch(std::vector<tpiece>& stretch, double from, double to) const {
  for (std::size_t i = piece_at(from); i < pieces_.size() && starts_[i] < to; ++i) {
    const double length = starts_[i + 1] - starts_[i];
    const double first = std::max(from - starts_[i], 0.0), last = std::min(to - starts_[i], length);
    if (last - first > geo_tolerance) stretch.push_back(part_of(pieces_[i], first, last, length));
  }
}

std::vector<tpiece> tloop::stretch(double from, double to) const {
  std::vector<tpiece> stretch;
  append_stretch(stretch, from, to);
  if (to > length()) append_stretch(stretch, std::max(from - length(), 0.0), to - length());
  return stretch;
}

tloop tloop::started_at(double place) const {
  std::vector<tpiece> pieces = stretch(snapped(place), length());
  append_stretch(pieces, 0, snapped(place));
  return tloop(std::move(pieces));
}

tmoves moves_of(const tloop& loop) {
  tmoves moves;
  moves.reserve(loop.pieces().size());
  for (const tpiece& piece : loop.pieces()) moves.push_back(shape_of(piece));
  split_closing_arcs(moves);
  return moves;
}

std::vector<tloop_pair> loop_meetings(const tloop& a, const tloop& b) {
  std::vector<tloop_pair> meetings;
  const tbox near_b = widened(b.bounds(), 2 * touching);
  for (std::size_t i = a.next_in(near_b, 0); i < a.pieces().size(); i = a.next_in(near_b, i + 1)) {
    const tpiece& of_a = a.pieces()[i];
    const tbox near_a = widened(of_a.box, touching);
    for (std::size_t j = b.next_in(near_a, 0); j < b.pieces().size(); j = b.next_in(near_a, j + 1)) {
      const tpiece& of_b = b.pieces()[j];
      const auto enter = [&](const tpoint& point) { meetings.push_back({a.place_of(i, point), b.place_of(j, point)}); };
      for (const tpoint& point : pieces_meeting(of_a, of_b, false).points) enter(point);
      if (nearest_on_piece(of_a.start, of_b).distance < touching) enter(of_a.start);
      if (nearest_on_piece(of_b.start, of_a).distance < touching) enter(of_b.start);
    }
  }
  return meetings;
}

std::optional<tloop_pair> nearest_places(const tloop& a, const tloop& b, double reach, double least_possible) {
  std::optional<tloop_pair> found;
  double distance = reach + geo_tolerance;
  const auto enter = [&](const tloop_pair& pair, double its_distance) {
    const bool earlier = found && its_distance < distance + geo_tolerance && pair.on_a < found->on_a;
    if (!earlier && !(its_distance < distance - geo_tolerance)) return;
    found = pair;
    distance = its_distance;
  };
  const auto is_settled = [&] { return found && distance <= least_possible + geo_tolerance; };
  const auto near = [&](const tbox& box) { return widened(box, distance + 2 * geo_tolerance); };

  if (const auto from_start = b.nearest(a.point(0), reach)) enter({0, from_start->place}, from_start->distance);
  for (std::size_t i = a.next_in(near(b.bounds()), 0); i < a.pieces().size() && !is_settled();
       i = a.next_in(near(b.bounds()), i + 1)) {
    const tpiece& of_a = a.pieces()[i];
    const telement shape = shape_of(of_a);
    for (std::size_t j = b.next_in(near(of_a.box), 0); j < b.pieces().size(); j = b.next_in(near(of_a.box), j + 1)) {
      const tclosest closest = *closest_points(shape, shape_of(b.pieces()[j]));
      enter({a.place_of(i, closest.on_a), b.place_of(j, closest.on_b)}, closest.distance);
    }
  }
  return found;
}

bool strays_from(const tloop& loop, const tloop& path, double reach) {
  const double least_step = std::max(0.1, loop.length() / 1e6);
  for (double place = 0; place < loop.length();) {
    const auto nearest = path.nearest(loop.point(place), reach);
    if (!nearest) return true;
    place += reach - nearest->distance + least_step;
  }
  return false;
}

}  // namespace kv
