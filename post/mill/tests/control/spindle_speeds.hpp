#pragma once
// At which speeds the tools of a milling program work, and which way round.
#include "common/records/telement.hpp"

#include <string>
#include <string_view>
#include <vector>

namespace kv {

// The first difference from the job; empty when there is none.
std::string difference_of_speeds(std::string_view program, const std::vector<telement>& job);

}  // namespace kv
