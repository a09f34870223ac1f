#pragma once
// The heights of a machine's guides and table, which its operator types once.
#include "post/engine/machine.hpp"

namespace kv {

struct tmachine_heights {
  float z1 = 0, z3 = 0, z4 = 0, z5 = 0;
};

tpost_controls machine_height_controls();
// Refuses a field that holds no plain number.
tmachine_heights read_machine_heights(const tdialog& dialog);

}  // namespace kv
