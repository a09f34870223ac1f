#pragma once
// A segment or an arc of a contour, taken apart for work on many elements: what is asked again and again is worked out
// once.
#include "common/geometry/crossings.hpp"
#include "common/geometry/elements.hpp"
#include "common/geometry/foundations.hpp"
#include "drawing/kernel/closure.hpp"

#include <span>
#include <vector>

namespace kv {

struct tpiece {
  bool is_arc = false;
  bool other = false;     // neither segment nor arc: only keeps its place
  bool joint = false;     // closes a corner between two elements
  bool inverted = false;  // an arc whose offset passed through its centre
  bool plain = false;     // looks like a new path element whatever it came from
  int ordinal = 0;        // place in the path before loops were cut out
  int source = -1;        // index of the element whose attributes it keeps, -1 = none
  tpoint start, end;
  double angle = 0;  // of a segment
  tarc arc;
  tbox box;

  tsegment segment() const { return {start, end, angle}; }
};

tpiece piece_of(const tsegment& segment);
tpiece piece_of(const tarc& arc);
// Only sgret and accir are taken apart.
tpiece piece_of(const telement& element);
// The record of a piece, with the attributes of the element that it came from.
telement element_of(const tpiece& piece, std::span<const telement> source);

std::vector<tpiece> pieces_of(std::span<const telement> contour);
std::vector<telement> elements_of(const std::vector<tpiece>& pieces, std::span<const telement> source);

// Cut or extend a piece along its line or circle.
void start_piece_at(tpiece& piece, const tpoint& point);
void end_piece_at(tpiece& piece, const tpoint& point);

// An arc that starts and ends somewhere else and passes through a point between; false when there is none.
bool bend_piece(tpiece& arc, const tpoint& start, const tpoint& between, const tpoint& end);

// The first takes in the second when the two continue each other.
bool merge_pieces(tpiece& first, const tpiece& second);

double piece_length(const tpiece& piece);
double path_length(std::span<const tpiece> path);
tbox path_bounds(std::span<const tpiece> path);
// What a closed path encloses, negative when it runs clockwise.
double path_area(std::span<const tpiece> path);
// As is_closed_contour.
int path_winding(const std::vector<tpiece>& path, twinding winding);
// At a fraction of its length.
tpoint piece_point_at(const tpiece& piece, double t);
inline tpoint piece_midpoint(const tpiece& piece) { return piece_point_at(piece, 0.5); }
double piece_direction(const tpiece& piece, bool at_end);
tnearest nearest_on_piece(const tpoint& point, const tpiece& piece);

// The points that two pieces have in common, extended or as they are.
tmeeting pieces_meeting(const tpiece& a, const tpiece& b, bool extended);
// Where two pieces of a path cross, in the order in which `a` passes the points. That `a` ends where `b` starts is no
// crossing of segments; with skip_start neither is what lies at the start of `a`.
tcrossing pieces_crossing(const tpiece& a, const tpiece& b, bool skip_start = false);

}  // namespace kv
