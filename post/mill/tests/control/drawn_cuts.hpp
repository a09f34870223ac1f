#pragma once
// What a job is to cut, as its drawing tells it.
#include "common/records/telement.hpp"
#include "post/mill/tests/control/mill_control.hpp"

#include <string>
#include <vector>

namespace kv {

// Pass by pass; a step must go into the depth without rest. An operation's first compensated move is reached under
// compensation.
std::vector<tcut> drawn_cuts(const std::vector<telement>& job);
std::vector<tpoint> drawn_holes(const std::vector<telement>& job);
std::map<int, double> drawn_registers(const std::vector<telement>& job);

// The first difference; empty when there is none. The turns of a helix may come in one block or in several.
std::string difference(const tmilled& milled, const std::vector<telement>& job);

}  // namespace kv
