#pragma once
// The generators of profiles and slots; see milling_job.hpp.
#include "cam/milling/frame/milling_job.hpp"

#include <span>

namespace kv {

// Along one contour: on one level, or with all passes laid out. Warnings: 444 and 275 where the tool doesn't fit, which
// is marked; 371 where only the longest piece or little is cut; 438 for a section profile that the tool can't follow;
// 1258 for a ramp on a contour shorter than the tool is wide.
int profile_and_slot_path(tmilling_job& job, tdrawing_object& contour);

// One slot through all contours, from each to the nearest.
int multi_contour_slot(tmilling_job& job, std::span<tdrawing_object* const> contours);

}  // namespace kv
