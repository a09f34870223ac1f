#pragma once
// Options of a milling machine at random, and what they mean to its operator and its control.
#include "post/engine/machine.hpp"
#include "post/mill/tests/control/drawn_cuts.hpp"
#include "post/mill/tests/control/random_job.hpp"
#include "post/tests/support/post_program.hpp"

#include <random>

namespace kv {

struct tset_up {
  tcontrol_values controls;
  std::vector<std::string> on;  // captions of what is switched on
  tmill_setting setting;
  tjob_parts parts;                 // of a job that can be cut with them
  tdrawing_view view;               // of what is to be cut
  double scale = 1, feed = 0;       // of all cuts; no feed means their own
  double depth = 0;                 // of the one pass that the operator sets at the machine, if he does
  bool loose_half_circles = false;  // so does it of these
  bool tells_depths = true;         // of its holes
  bool tells_speeds = true;         // of its spindle
  bool tells_ways = true;           // how high it leads from one operation to the next
  bool increments = false;          // of the rotary axis
  char letter = 'A';                // of it

  bool has(std::string_view caption) const { return std::ranges::count(on, caption) > 0; }
};

tset_up random_set_up(const tpost_machine& machine, std::mt19937& random);

}  // namespace kv
