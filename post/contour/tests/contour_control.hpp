#pragma once
// A control of machines that follow contours: it tells in the drawing's axes where it has cut.
#include "common/records/telement.hpp"

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

enum class tcontour_language {
  iso,
  table,  // a row for each move
  steps,  // of 0.1 mm, without letters
};

// How a machine's words differ from those of most others.
struct tcontour_dialect {
  tcontour_language language = tcontour_language::iso;
  std::string_view axes = "XYIJ";     // what the drawing's X, Y, I and J are called
  double x_factor = 1, y_factor = 1;  // -1 for an axis that runs the other way
  bool diameter = false;              // the word for Y tells one
  char radius = 'R';
  bool mirrored = false;  // what turns left in the drawing turns right there
  bool absolute_centres = false;
  bool compensates = true;  // with a feed, and not from an arc on
  bool needs_feed = true;
  std::string_view begins = {};  // the contours stand behind this text
  std::string_view spot = {};    // what a program does at a place, not along a way
};

// Of a machine whose check boxes and radio buttons are on that have an entry. One that nobody knows writes like most.
tcontour_dialect dialect_of(std::string_view machine, const std::map<int, std::string>& options);

struct tfollowed {
  std::vector<telement> cuts;  // with the side that held on them
  std::vector<double> heads;   // the degrees of C at the end of each cut
  std::vector<tpoint> spots;
  double depth = 0;   // the lowest Z
  std::string fault;  // what the control refuses
};
// From the drawing's origin.
tfollowed follow(const std::string& program, const tcontour_dialect& dialect);

}  // namespace kv
