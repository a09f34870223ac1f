#pragma once
// Translates the milling programs of all controls into the one language that run_loops() follows.
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// The blocks without comments. Each may begin with its number, "N12 ". It then is a jump, "IF #1>#3+0.001 GOTO 12", or
// holds words and assignments: "G1 #4=#1+2 X5 Z-[#4]". Variables are "#" and a number. Where a control has no G words,
// "G9" goes straight with the feed or in rapid as before, "I5 J8" alone sets the centre of the arcs that follow, and
// "G13 H90" turns by 90 degrees about it. "G10 P3 R5" defines the radius of tool 3, "U10" a diameter, and "V3" a
// register for length and radius.
std::vector<std::string> plain_blocks(std::string_view program);

}  // namespace kv
