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
  no_such_cycle = 431,
  compensated_rotary_move = 437,
  tool_clash = 452  // a tool or an offset register with two meanings, or beyond 99
};
}

[[noreturn]] inline void refuse(int number) { throw tpost_error{number}; }

}  // namespace kv
