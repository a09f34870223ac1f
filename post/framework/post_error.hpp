#pragma once
// Why a post-processor gives up.

namespace kv {

// Ends a run with a message number. What the program holds already stays as it is.
struct tpost_error {
  int number = 0;
  int control = 0;  // the dialog's field that is wrong, if one is
};

namespace post_fault {
enum : int {
  value_out_of_range = 256,
  other_machine_kind = 307,
  offset_clash = 324,  // a register with two values
  offset_too_high = 325,
  heights_differ = 338,  // of inclined operations in one program
  arc_too_small = 364,   // for its compensation
  no_auxiliary_function = 380,
  no_such_cycle = 431,
  compensated_rotary_move = 437,
  tool_clash = 452,  // a tool or an offset register with two meanings, or beyond 99
  no_clearance = 462,
  mixed_inclinations = 466  // by an angle and by two profiles in one program
};
}

[[noreturn]] inline void refuse(int number) { throw tpost_error{number}; }

}  // namespace kv
