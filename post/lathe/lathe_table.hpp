#pragma once
// What tells one lathe from another without code of its own.
#include "post/engine/run.hpp"

#include <span>
#include <string_view>

namespace kv {

// In place of an option's number: the machine has no choice.
inline constexpr int always = -1;

// Numbers of check boxes and radio buttons; 0 = the machine has none for it.
struct tlathe_options {
  int line_numbers = 0;    // on every block
  int front_tools = 0;     // the tools stand in front of the spindle
  int arc_centres = 0;     // arcs with I and K, else with R
  int constant_speed = 0;  // of cutting, outside of cycles
  int turret = 0;          // tools are changed without a stop, and coolant flows on the way there
  int change_with_m6 = 0;
  int way_to_first_tool = 0;
  int forward_is_m3 = 0;        // the spindle turns with M3, else with M4
  int reverse_threads = 0;      // and the other way round for threads
  int reference_return = 0;     // tools are changed at the reference point
  int machine_coordinates = 0;  // or at a point that G53 names
  int cancel_offset = 0;        // with T00 on the way there
};

// What a control calls the orientations of tools, see tlathe_report, and with tools in front of the spindle.
struct torientation_codes {
  std::span<const int> behind = {}, in_front = {};
};
inline constexpr int iso_tips[] = {3, 8, 4, 5, 1, 6, 2, 7, 9}, iso_front_tips[] = {2, 6, 1, 5, 4, 8, 3, 7, 9};
inline constexpr torientation_codes iso_orientations{std::span(iso_tips).first(8), std::span(iso_front_tips).first(8)};
inline constexpr torientation_codes iso_orientations_with_centre{iso_tips, iso_front_tips};

struct tlathe_table {
  tword_table words;
  tlathe_options options;
  torientation_codes orientations = iso_orientations;
  std::string_view arc_radius = "R";
  char dwell = 'X';
  int coolant_code = 8;
  bool rapid_code_again = true;  // in the first block of every positioning
  bool feed_again = true;        // in the first cut of every operation
  bool turret_keeps_coolant = true, stop_ends_coolant = true;
  bool tailstock_again = false;     // its blocks also where it is so already
  bool compensation_block = false;  // G40 to G42 stand alone, before their move
};

}  // namespace kv
