#pragma once
// A control of wire-EDM machines: it follows a program and tells where the wire has cut at any height.
#include "common/records/telement.hpp"

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

enum class twire_language {
  iso,
  travel,    // TRAV, INTL and INTC
  position,  // POS and CYC
  tool,      // L, CC and C
  pairs,     // KG and a digit for each guide
  compact,   // steps of 0.001, the first two moves of a contour exchanged
  quadrant,  // steps without a point, arcs within a quadrant
  script,    // works with attributes, and sections of ISO words
  rows,      // of fields between tabs, circles by degrees
};

// Heights above the table: of the places that X and Y tell, and of those of U and V.
struct twire_planes {
  double xy = 0, uv = 30;
};

// How a program tells a wire that leans by the same angle along a contour.
enum class tlean {
  none,
  codes,     // G51 leans it to the left, G52 to the right
  to_right,  // the angle has a sign
  to_left,
  registers,  // A1 and A2 stand for slopes
};

// How a machine's words differ from those of most others.
struct twire_dialect {
  twire_language language = twire_language::iso;
  bool absolute_centres = false;
  bool uv_are_ways = false;
  bool upright_without_side = false;  // G40 brings the upper guide over the lower one
  bool starts_at_corners = false;     // the compensation goes on and off where the wire stands, also before an arc
  bool thousandths = false;           // numbers have no point
  bool inches = false;
  bool cuts_by_m20 = false;  // M21 stands for a rapid move
  bool ends_at_m02 = false;  // the program of the upper contour stands behind
  tlean lean = tlean::none;
  char angle = 'T';
  twire_planes planes = {};  // as the operator sets them
  // What stands in front of the heights where the program tells them, as regular expressions.
  std::string_view xy_plane = {}, uv_plane = {};
  bool uv_counts_from_xy = true;
  double scale = 1;  // of all lengths
};

// Of a machine whose check boxes and radio buttons are on that have an entry. One that nobody knows writes like most.
twire_dialect dialect_of(std::string_view machine, const std::map<int, std::string>& options);

struct tfollowed {
  std::vector<telement> cuts;  // with the side that held on them
  std::vector<double> leans;   // of each cut, by an angle: millimetres to the left for each that the wire rises
  std::string fault;           // what the control refuses
};
tfollowed follow(const std::string& program, const twire_dialect& dialect, double height);

}  // namespace kv
