#pragma once
// Judges a milling by geometry alone: the tool's disc goes where its sequence file sends a machine.
#include "cam/tests/millings.hpp"

#include <functional>
#include <optional>
#include <vector>

namespace kv::milling_test {

// Of the tool's centre while it is in the work, a fifth of a millimetre apart at most. The compensation is applied;
// moves without a height of their own are those of the last pass, and rapid links are made above the work.
struct tplace {
  tpoint at;
  double z = 0;
};
std::vector<tplace> places_of(tshop&, tdrawing_object& machining);

// What is milled away: the inside of the first contour without that of the others, or the outside of all.
class tregion {
 public:
  explicit tregion(std::vector<tmoves> contours, bool outside = false);
  // How far a point is from the nearest wall; negative in the material that stays.
  double room(const tpoint&) const;
  const std::vector<tmoves>& contours() const { return contours_; }
  tbox box;

 private:
  std::vector<tmoves> contours_;
  std::vector<tsegment> chords_;
  bool outside_;
};

// A place where the tool lacks the room that it needs at that height.
std::optional<tplace> gouge(const std::vector<tplace>&, const tregion&, const std::function<double(double z)>& needed);
// A point that the tool doesn't pass over at the lowest height, though it could from where it has that room.
std::optional<tpoint> left_standing(const std::vector<tplace>&, const tregion&, double radius, double needed);
// A place at that distance from a wall to which the tool doesn't come at the lowest height.
std::optional<tpoint> wall_left_out(const std::vector<tplace>&, const tregion&, double distance);

// "left at X,Y" and "gouge at X,Y,Z"; empty for none.
std::string told(const std::optional<tpoint>&, const char* what);
std::string told(const std::optional<tplace>&);

}  // namespace kv::milling_test
