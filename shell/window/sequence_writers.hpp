#pragma once
// Who writes the sequence files of a kind of machine:
//
//   const tsequence_writer writes_milling(maq_fresa, write_sequence);
#include "common/records/enumerations.hpp"
#include "shell/window/main_window.hpp"

namespace kv {

struct tsequence;

// Writes the file of a sequence beside the drawing; a message number, 0 = success.
using twrite_sequence = int (*)(tmain_window&, const tsequence&);

struct tsequence_writer {
  tsequence_writer(tmaq machine, twrite_sequence);
};
// Null when that kind has none.
twrite_sequence sequence_writer(tmaq machine);

}  // namespace kv
