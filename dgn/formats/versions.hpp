#pragma once
// The two formats that share the name. Their readers throw when the memory does not suffice.
#include "dgn/design.hpp"

namespace kv::dgn {

bool is_v7(std::string_view bytes);
tdesign read_v7(std::string_view bytes);
tdesign read_v8(std::string_view compound_file);

}  // namespace kv::dgn
