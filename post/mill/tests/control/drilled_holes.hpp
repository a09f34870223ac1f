#pragma once
// Follows the fixed cycles of a milling program in the words of its control: where it drills, and how deep.
#include "common/records/telement.hpp"
#include "post/mill/tests/control/mill_control.hpp"

#include <string>
#include <string_view>
#include <vector>

namespace kv {

// The first difference from the job's holes, each of which is drilled once; empty when there is none. Round a cylinder
// only the depths are compared.
std::string difference_of_holes(std::string_view machine, std::string_view program, const tmill_setting& setting,
                                const std::vector<telement>& job);

}  // namespace kv
