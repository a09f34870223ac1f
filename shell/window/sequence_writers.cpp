#include "shell/window/sequence_writers.hpp"

#include "common/text/format.hpp"

namespace kv {

namespace {
constinit twrite_sequence writers[maq_last] = {};
constinit torder_key keys[maq_last] = {};
}  // namespace

tsequence_kind::tsequence_kind(tmaq machine, twrite_sequence write, torder_key key) {
  writers[machine] = write;
  keys[machine] = key;
}

twrite_sequence sequence_writer(tmaq machine) { return machine < maq_last ? writers[machine] : nullptr; }
torder_key order_key(tmaq machine) { return machine < maq_last ? keys[machine] : nullptr; }

std::string tool_order_key(int tool_number) { return (tool_number < 10 ? "0" : "") + int_to_str(tool_number); }

}  // namespace kv
