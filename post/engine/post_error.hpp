#pragma once
// Why a post-processor gives up.
#include "post/faults.hpp"

namespace kv {

// Ends a run with a message number. What the program holds already stays as it is.
struct tpost_error {
  int number = 0;
  int control = 0;  // the dialog's field that is wrong, if one is
};

[[noreturn]] inline void refuse(int number) { throw tpost_error{number}; }

}  // namespace kv
