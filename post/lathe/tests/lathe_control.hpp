#pragma once
// Follows the program of any lathe as its control does. A new machine that writes the usual ISO words needs nothing
// here; words of its own are translated in lathe_control.cpp.
#include "tests/support/control.hpp"

#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// The operator's blocks by which the control knows where an operation ends, the ways to the change point, and the
// tailstock.
std::string marked_blocks(int gears);

struct tlathe_state {
  int tool = 0, offset = 0;
  double speed = 0, last_s = 0;  // the latter may be a limit
  bool constant_speed = false;   // of cutting
  int spindle = 0;               // M3 or M4 while it turns
  bool is_driven = false;        // the tool turns in place of it
  bool coolant = false, tailstock = false;
  bool by_minute = false;  // feeds
  int operation = 0;       // counted from 0
  bool returning = false;  // to the change point
};

// X is a radius, and negative for tools in front of the spindle. What the control can't know is no number.
struct tlathe_step {
  tcontrol_move move;
  tlathe_state state;
  bool from_zero = false;  // in the machine's own coordinates

  tpoint start() const { return move.in_plane(move.start); }
  tpoint end() const { return move.in_plane(move.end); }
};

// A block that is neither a way nor a code: a cycle, or what belongs to one.
struct tcycle_block {
  std::string text;
  tpoint place;     // of the tool
  double feed = 0;  // in a turn
  tlathe_state state;
};

class tlathe_control : public tcnc_control {
 public:
  tlathe_control(std::string_view machine, std::string_view program, bool x_is_diameter, bool turns_inverted);

  std::vector<tlathe_step> steps;
  std::vector<tcycle_block> cycles;
  // A tool change, a stop or a switch of the tailstock ('T', 'M' or 'C'), and where the tool was; the bar stop or
  // places of the tailstock ('B', 'P' to it or 'Q' back), and what the block for it was told.
  struct tevent {
    char kind;
    tpoint place;
    int operation = 0;
    std::array<double, 3> values = {};
  };
  std::vector<tevent> events;
  bool has_rapids = false;  // else they are cuts at a high feed
  bool has_marks = false;
  bool numbers_edges = false;  // 1 and 2 of each tool, in place of its offsets
  tpoint standing() const { return {place[2], place[0]}; }

 private:
  bool take_block(const tcontrol_block& block) override;
  void take_cycle(const tcontrol_block& block);
  void take_operators_block(const tcontrol_block& block);
  double length_of(const tcontrol_word& word) const override;
  void check_move(const tcontrol_move& move) const override;
  void add_move(const tcontrol_move& move) override;
  taxes place_in(const tcontrol_block& block) const;
  bool goes_to_zero(const tcontrol_block& block);
  void take_word(const tcontrol_word& word);
  void take_function(int code);
  void take_tool(const tcontrol_word& word);
  void happened(char kind);

  const std::string_view machine_;
  const double x_factor_;
  const bool starts_with_coolant_;  // by M13 and M14, as MCS controls do
  bool front_tools_ = false;        // X is negative
  tlathe_state state_;
  bool at_zero_ = false;    // it counts from the machine's zero, until G92
  bool has_length_ = true;  // of the tool, between G43 and G49
};

}  // namespace kv
