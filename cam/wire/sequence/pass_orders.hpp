#pragma once
// In which order and direction the passes of an operation are cut, and which of them wait for the end of the sequence.
#include "cam/paths/moves.hpp"
#include "drawing/document/object.hpp"

namespace kv {

// What waits: nothing; the cut through the support; the trim cuts; both, each in a phase of its own.
enum tseq_exec : std::uint8_t { se_nula, se_normal, se_not_d, se_not_a, se_not_h };

struct tpass_object {
  int error = 0;   // that of the chain; 279 without a compensation side, 317 without a support where one is needed
  tmoves records;  // those behind a command ef_buf or ef_buf2 belong to the first or the second later phase
};
tpass_object build_edm_pass_object(tdrawing_object& path, tseq_exec mode);

}  // namespace kv
