#pragma once
// A milling control that runs a program in any language that run_program() follows, and tells what the tool has cut. It
// knows nothing of post-processors.
#include "tests/support/control.hpp"

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// Which machine axes the axes of the drawing are: "X,-Z,Y".
class taxis_names {
 public:
  explicit taxis_names(std::string_view names);
  taxes to_drawing(const taxes& machine) const;
  taxes to_machine(const taxes& drawn) const;
  int plane() const { return axes_[2] == 2 ? 17 : axes_[2] == 1 ? 18 : 19; }

 private:
  std::size_t axes_[3] = {};
  double signs_[3] = {};
};

// A move by feed across the drawing.
struct tcut {
  taxes start{}, end{};
  tpoint centre;            // of an arc
  double sweep = 0;         // of an arc, counter-clockwise above 0; turns of a helix count together
  int side = 0;             // of the tool: 1 left, -1 right, 0 without compensation
  double radius = unknown;  // by which it is moved aside
  bool ramp = false;        // it may be entered on the lower end, too
  double feed = unknown;    // in millimetres a minute
  double beside = 0;        // how much of a wrapped coordinate at the end lies beside the middle of the cylinder
  double table = 0;         // angle of the rotary table
  // The lowest height of rapid ways, and turns of the table, that lead here from the last cut; or how low they may be.
  double way = -1e9;
  std::string text;

  static constexpr double unknown = -1;
};

// An axis of the drawing that is wrapped round a cylinder, and written in degrees as A.
struct twrapping {
  int axis = 0;                  // 0 is X, 1 is Y
  double radius = 0;             // below 0 the table turns the other way
  bool only_increments = false;  // each angle counts from the last one, marked or not
  bool forwards = false;         // in rapid the table turns to the angle within a whole turn
};

struct tmill_setting {
  taxis_names axes{"X,Y,Z"};
  std::map<int, double> registers;  // the operator's table of cutter radii
  bool absolute_centres = false;
  bool tells_radius = true;    // else the operator sees to the right one
  bool radius_in_h = false;    // H names the register of both length and radius
  bool starts_spindle = true;  // else he does
  bool turns_feeds = true;     // into those of an axis that turns
  bool enters_in_rapid = false;
  double lowest_way = 9.9;  // of a rapid move across the part
  double feed_unit = 1;     // of a word F
  std::optional<twrapping> wrapping;
};

struct tmilled {
  std::vector<tcut> cuts;
  std::vector<tpoint> stops;  // where the tool has stood above the part
  double rounding = 0.0021;   // of its places; that of increments adds up
  double centring = 0.03;     // of arcs: a radius with rounded ends leads to another centre
  bool may_be_slow = false;   // between the axes of a cylinder
};

// Throws tcontrol_fault for what such a control refuses, or what would break the tool.
tmilled run_on_mill(std::string_view program, const tmill_setting& setting);

}  // namespace kv
