#pragma once
// Contours at random, and a judge of what a program makes of them: each of its cuts runs along a move of the sequence,
// in its direction and with its compensation, and no move is left out.
#include "common/records/telement.hpp"
#include "tests/support/control.hpp"

#include <cstdint>
#include <random>
#include <string>
#include <vector>

namespace kv {

struct tcontour_wishes {
  tpoint start;
  ttool_side side = side_left;
  bool smooth = false;  // without corners
  bool arcs = true;
  bool half_circles = true;  // also by and large; a radius tells the centre of such an arc badly
  std::uint16_t technology = 0;
  float offset = 0.1F, feed = 80;
};
// A straight way in, lines and arcs of both directions, some of more than half a circle, and a straight way out.
std::vector<telement> random_contour(std::mt19937& random, const tcontour_wishes& wishes);
std::vector<telement> reversed(std::vector<telement> contour);

// A line of a program without what stands in brackets or behind a semicolon, and without signs that only mark it.
std::string without_comments(std::string line);
// What a control has followed, as a line or an arc in the plane of the move, with the side that held on it.
telement path_of(const tcontrol_move& move);
// As far from both ends as a control takes it that was told a rounded centre, which is off by no more than `rounding`.
tpoint centre_between(const tpoint& start, const tpoint& end, const tpoint& told, double rounding);

struct tpath_rules {
  double tolerance = 0.02;     // of chords and rounded words
  double least_cosine = 0.95;  // between the directions of a cut and its move
  // The program itself keeps aside of compensated moves, by their value and by no more than this.
  double offset = 0;
  double lead_tolerance = 0;  // more of it on the ways in and out
  bool tells_side = true;
  bool cuts_leads = true;
};
// Whether a cut comes by a move, in its direction.
bool runs_along(const telement& cut, const telement& move, const tpath_rules& rules);
// What is wrong with the cuts; nothing when they follow the moves. Rapid moves may be cut, too.
std::string judge_path(const std::vector<telement>& cuts, const std::vector<telement>& moves, const tpath_rules& rules);

}  // namespace kv
