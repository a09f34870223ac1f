#include "shell/window/sequence_writers.hpp"

#include "common/text/format.hpp"

namespace kv {

namespace {
constinit tmake_sequence writers[maq_last] = {};
constinit torder_key keys[maq_last] = {};
}  // namespace

tsequence_kind::tsequence_kind(tmaq machine, tmake_sequence make, torder_key key) {
  writers[machine] = make;
  keys[machine] = key;
}

tmake_sequence sequence_writer(tmaq machine) { return machine < maq_last ? writers[machine] : nullptr; }
torder_key order_key(tmaq machine) { return machine < maq_last ? keys[machine] : nullptr; }

std::string tool_order_key(int tool_number) { return (tool_number < 10 ? "0" : "") + int_to_str(tool_number); }

}  // namespace kv
