#pragma once
// Undercuts: where an offset path crosses itself, the loop between would make the tool cut into the part.
#include "drawing/document/object.hpp"
#include "drawing/kernel/piece.hpp"

#include <vector>

namespace kv {

// Cuts the loops out of an open path: whatever lies between an element and one of the next `window` elements that
// crosses it (0 = up to the end of the path, 1 = 2). Without `adjacent` the very next element is left out.
void trim_local_loops(tdrawing_object& path, int window, bool adjacent);
// Removes elements shorter than 0.00001; arcs shorter than 0.005 become segments.
void drop_short_elements(tdrawing_object& path);

// The same for pieces.
void trim_local_loops(std::vector<tpiece>& path, int window, bool adjacent);
void drop_short_pieces(std::vector<tpiece>& path);

// The same for the path beside an open contour, with all neighbours; where its ends cross each other, they are cut off.
// Distances have no sign here.
void trim_undercuts(std::vector<tpiece>& path, int window, const std::vector<tpiece>& contour, double distance);

struct tclean_path {
  std::vector<tpiece> pieces;
  int level = 1;  // 1 = what is left of the path itself, 2 = a loop cut out of it, 3 = a loop cut out of that ...
  bool opposite = false;  // winds the other way than the contour
};
// Takes the closed path beside a closed contour apart at its crossings and gives what can be a tool path, in the order
// in which it was found.
std::vector<tclean_path> remove_undercuts(std::vector<tpiece> path, const std::vector<tpiece>& contour,
                                          double distance);
// Whether one of the paths comes too near to the contour somewhere along its pieces.
bool gouge(const std::vector<tclean_path>& paths, const std::vector<tpiece>& contour, double distance);

}  // namespace kv
