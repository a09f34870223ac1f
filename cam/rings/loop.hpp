#pragma once
// A contour that is asked many questions. A place on it is the length of the way there from its start.
#include "cam/paths/moves.hpp"
#include "common/geometry/box_tree.hpp"
#include "drawing/kernel/piece.hpp"

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

namespace kv {

struct tloop_place {
  double place = 0;
  double distance = 0;  // from the point that was asked for
};

class tloop {
 public:
  // Of the segments and arcs that have a length.
  explicit tloop(std::vector<tpiece> pieces);
  explicit tloop(std::span<const telement> contour) : tloop(pieces_of(contour)) {}

  const std::vector<tpiece>& pieces() const { return pieces_; }
  bool empty() const { return pieces_.empty(); }
  double length() const { return starts_.back(); }
  const tbox& bounds() const { return box_; }
  // 1 counter-clockwise, -1 clockwise, 0 when it only runs there and back.
  int sense() const { return sense_; }

  // The index of the first piece, from one on, whose box meets the box; the number of pieces when there is none.
  std::size_t next_in(const tbox& box, std::size_t from) const { return boxes_.next(box, from); }
  std::size_t piece_at(double place) const;
  double start_of(std::size_t piece) const { return starts_[piece]; }
  tpoint point(double place) const;
  double direction(double place) const;
  // Of a point that lies on the piece, or next to it.
  double place_of(std::size_t piece, const tpoint& point) const;
  // The corner beside the place where there is one within 0.0005, so that no crumb is cut off.
  double snapped(double place) const;

  // Of equally near places the first; none beyond the reach.
  std::optional<tloop_place> nearest(const tpoint& point, double reach = 1e37) const;
  // How often it runs counter-clockwise around a point that is not on it.
  int winding(const tpoint& point) const;

  // Forwards from one place to the other, which lies beyond the length for a way over the start.
  std::vector<tpiece> stretch(double from, double to) const;
  tloop started_at(double place) const;

 private:
  void append_stretch(std::vector<tpiece>& stretch, double from, double to) const;

  std::vector<tpiece> pieces_;
  std::vector<double> starts_;  // of each piece, then the whole length
  tbox_tree boxes_;
  tbox box_;
  int sense_ = 0;
};

// The bare shape with its box.
inline telement shape_of(const tpiece& piece) {
  telement shape = piece.is_arc ? arc_element(piece.arc) : segment_element(piece.segment());
  shape.set_box(piece.box);
  return shape;
}
// As a contour to be offset or rounded.
tmoves moves_of(const tloop& loop);
constexpr tbox box_around(const tpoint& point, double reach) {
  return widened({point.x, point.y, point.x, point.y}, reach);
}

struct tloop_pair {
  double on_a = 0, on_b = 0;
};
// Where two loops cross or touch, and where what they have in common begins and ends; some more than once.
std::vector<tloop_pair> loop_meetings(const tloop& a, const tloop& b);
// Where they come nearest, the first such place along `a`; none beyond the reach. The search ends as soon as they are
// as near as the caller knows that they can be.
std::optional<tloop_pair> nearest_places(const tloop& a, const tloop& b, double reach, double least_possible);

// Whether a loop has places farther from a path than the reach. Less than 0.1 mm of it may stay unseen.
bool strays_from(const tloop& loop, const tloop& path, double reach);

}  // namespace kv
