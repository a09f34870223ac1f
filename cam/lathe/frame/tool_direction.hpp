#pragma once
// Where a tool points. One whose tip points back from the work would cut into the part with its holder first.
#include "cam/lathe/frame/lathe_job.hpp"

namespace kv {

inline constexpr int tool_points_away = 504;

// From the holder to the tip.
tpoint tip_direction(const tlathe_params& operation);

// 0, or that warning where the tip points back from the work. One that points along it is right.
int direction_warning(const tlathe_params& operation, const tpoint& towards_work);
// The same for a groove's profile, in the frame in which the blade points towards -y.
int groove_direction_warning(const tmoves& profile);

}  // namespace kv
