#pragma once
// Ways down along a contour. Each makes job.path of it and answers the error; 8 for too many moves.
#include "cam/milling/frame/milling_job.hpp"

namespace kv {

// Around a closed contour, a pass deeper with every lap, and a last lap at the bottom.
int helical_descent(tmilling_job& job, const tmoves& contour, int passes);
// To and fro through an open slot, down from the entry point and up to the exit point every time.
int zigzag_slot(tmilling_job& job, const tmoves& contour, int passes);
// To and fro along an open profile, with lead moves at both ends.
int back_and_forth_profile(tmilling_job& job, const tmoves& contour, int passes);
// One level without lead moves; with ramp_entry the tool comes down on the contour itself.
int ramp_along_contour(tmilling_job& job, tdrawing_object& contour);
// One pass of the tool's centre for each step along the section profile of the wall.
int section_profile_path(tmilling_job& job, tdrawing_object& contour, const tdrawing_object& section);

// Entry and exit, left and right change places.
tmilling_parameters for_the_way_back(tmilling_parameters parameters);

}  // namespace kv
