#pragma once
// Translates the milling programs of all controls into the one language that run_loops() follows.
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// The blocks without comments. Each may begin with its number, "N12 ". It then is a jump, "IF #1>#3+0.001 GOTO 12", or
// holds words and assignments: "G1 #4=#1+2 X5 Z-[#4]". Variables are "#" and a number.
std::vector<std::string> plain_blocks(std::string_view program);

}  // namespace kv
