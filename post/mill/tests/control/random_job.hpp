#pragma once
// Milling jobs at random, in the text form that read_job() takes: profiles with compensation, slots and pockets,
// helices and slopes, fixed cycles, stops and a second use of a tool.
#include <string>

namespace kv {

struct tjob_parts {
  bool own_heights = true, cycles = true, stops = true, ramps = true, compensation = true;
  bool lifts = true;     // within an operation
  bool rapid_arcs = true;
  int table_turns = 20;  // by up to so many steps of 15 degrees; 0 = none
  char home_axis = 0;    // X or Y, which is at 0 where an operation begins and ends
};
std::string random_job(unsigned seed, const tjob_parts& parts = {});

}  // namespace kv
