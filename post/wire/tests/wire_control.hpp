#pragma once
// A control of wire-EDM machines: it follows a program and tells where a guide of the wire has cut.
#include "common/records/telement.hpp"

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

enum class tguide { lower, upper };

enum class twire_language {
  iso,
  travel,    // TRAV, INTL and INTC
  position,  // POS and CYC
  tool,      // L, CC and C
  pairs,     // KG and a digit for each guide
  compact,   // steps of 0.001, the first two moves of a contour exchanged
  quadrant,  // steps without a point, arcs within a quadrant
  rows,      // of fields between tabs, circles by degrees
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
  bool ends_at_m02 = false;  // the program of the other guide stands behind
};

// Of a machine whose check boxes and radio buttons are on that have an entry. One that nobody knows writes like most.
twire_dialect dialect_of(std::string_view machine, const std::map<int, std::string>& options);

struct tfollowed {
  std::vector<telement> cuts;  // with the side that held on them
  std::string fault;           // what the control refuses
};
tfollowed follow(const std::string& program, const twire_dialect& dialect, tguide guide);

}  // namespace kv
