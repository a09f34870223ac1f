#pragma once
// A pocket whose walls follow section profiles: level by level, with all heights in the path.
#include "cam/milling/frame/milling_job.hpp"

#include <span>

namespace kv {

// The contours run as check_contours() leaves them. Top and bottom of the job become those of the profiles.
int section_pocket(tmilling_job& job, std::span<tdrawing_object* const> contours);

}  // namespace kv
