#include "shell/window/sequence_writers.hpp"

namespace kv {

namespace {
constinit twrite_sequence writers[maq_last] = {};
}  // namespace

tsequence_writer::tsequence_writer(tmaq machine, twrite_sequence write) { writers[machine] = write; }

twrite_sequence sequence_writer(tmaq machine) { return machine < maq_last ? writers[machine] : nullptr; }

}  // namespace kv
