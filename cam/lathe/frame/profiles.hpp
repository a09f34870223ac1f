#pragma once
// From the profile that the operator drew to the path of the tool's programmed point. `left` says that the tool works
// on the left of the direction of travel. All of these leave with error 441 when nothing is left.
#include "cam/lathe/frame/lathe_job.hpp"

namespace kv {

// Its segments and arcs with their boxes. Where some are marked only those, joined by straight bridges.
tmoves prepare_lathe_profile(std::span<const telement> profile);

// From beside the profile's start to beside its end.
tmoves profile_beside(const tmoves& profile, double distance, bool left);
// The same for the centre of a blade's corner.
tmoves corner_beside(const tmoves& profile, const tlathe_params& blade, double allowance, bool left);
// Elements with an allowance of their own keep it.
tmoves profile_with_allowance(const tmoves& profile, double on_faces, double on_radii, bool left);
// Without what has turned round at its ends: rises that are lower than the allowance on the land beside them.
tmoves without_turned_ends(tmoves path, const tmoves& profile, double largest_allowance);
// What the edges can't follow gives way to straight bridges.
tmoves limit_profile_to_edge_angles(const tmoves& profile, const tedge_angles& edges, bool left);
// For a blade that points towards -y: the path of one corner on which the other, `flat` further in x, keeps off the
// profile too. Its arcs are cut at their highest and lowest points.
tmoves widened_profile(const tmoves& profile, double flat, bool left);

// Whether a straight way runs from one side of a profile to the other. One that only touches it doesn't.
bool crosses_profile(const tpoint& from, const tpoint& to, const tmoves& profile);

// Where the control compensates the nose radius, only the edges count.
tmoves build_tool_reference_path(const tmoves& profile, const tlathe_params& tool, const tedge_angles& edges, bool left,
                                 bool control_compensates = false);

// How the machine drives the programmed point: where the control compensates the nose, which is all but the leads, that
// runs beside the path.
tmoves driven_path(const tmoves& moves, const tlathe_params& tool);

}  // namespace kv
