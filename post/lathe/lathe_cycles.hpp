#pragma once
// The measures of threads and holes, as cycles of any control ask for them. Diameters are negative below the axis.
#include "common/records/lathe.hpp"

#include <vector>

namespace kv {

// The whole part of a number of passes or pecks. Refuses more than any work needs.
int bounded_count(double count);

struct tturned_thread {
  tturned_thread() = default;
  tturned_thread(const tlathe_cycle& cycle, const tlathe_tool& tool);

  double first = 0, last = 0;  // at its end: the diameter that the passes come from, and the one that they end on
  double start = 0, end = 0, approach = 0, overrun = 0, pitch = 0;
  double length = 0, depth = 0;
  double signed_depth = 0;  // half of the external less the internal diameter
  double pass = 0;          // depth of one
  double angle = 0;         // of the profile, in degrees
  double taper = 0;         // tangent of the cone's angle
  double slope = 0;         // how much the radius grows in a millimetre of the cut
  int direction = 0;        // of the cut along the spindle
  int side = 1;             // -1 for an internal thread
  int starts = 0;
  bool is_tapered = false;

  // Where the cut of a start begins, counted from 0, and where all end.
  double entry(int index = 0) const;
  double exit() const { return end + direction * overrun; }
  double way(int index = 0) const;  // between both
  // What a diameter is on the cone, so far before the thread's end; and at the entry and the exit.
  double cone(double diameter, double before_end) const { return diameter - 2 * slope * before_end; }
  double at_entry(double diameter) const { return cone(diameter, length + approach); }
  double at_exit(double diameter) const { return cone(diameter, -overrun); }
  double start_angle(int index) const { return index * 360.0 / starts; }

  double passes() const;        // as a fraction: how often the depth holds that of a pass
  int falling_passes() const;   // where each takes as much material as the first
  double clearance() const;     // from the thread, for a way back that clears the whole cone
  double clear_radius() const;  // at the entry, with that clearance
  double pitch_taper() const;   // how much the diameter grows in a turn
};

struct tturned_hole {
  tturned_hole() = default;
  tturned_hole(const tlathe_cycle& cycle, const tlathe_tool& tool);

  double start = 0, approach = 0;
  double drilled_end = 0;  // with the drill's point
  double peck = 0, smallest_peck = 0;

  double entry() const { return start + approach; }
  double depth() const { return start - drilled_end; }
  bool pecks_fall() const;
  // How much shorter each peck is than the one before, where the first begins at `from`.
  double decrement(double from) const;
  // Where they end: all alike, or falling.
  std::vector<double> even_pecks(double from) const { return pecks(from, 0, 0); }
  std::vector<double> falling_pecks(double from) const { return pecks(from, decrement(from), smallest_peck); }

 private:
  std::vector<double> pecks(double from, double less, double smallest) const;
};

}  // namespace kv
