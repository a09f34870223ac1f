#pragma once
// Operations on the marked part of a profile.
#include "cam/lathe/frame/lathe_job.hpp"

#include <functional>

namespace kv {

// `make` gets the marked part, or the whole where nothing is marked, and makes its path; `driven` answers how the
// machine then drives the programmed point. Where the tool would cut elements that aren't marked, these count as
// marked, and the path is made again.
void machine_marked_part(const tdrawing_object& profile, const tlathe_params& tool,
                         const std::function<void(const tmoves& part)>& make, const std::function<tmoves()>& driven);

}  // namespace kv
