#pragma once
// Entry and exit points that the program chooses: the ways from and to them must not cut into the contour.
#include "cam/milling/frame/lead_moves.hpp"
#include "cam/milling/frame/milling_job.hpp"
#include "cam/paths/walls.hpp"

#include <span>

namespace kv {

inline constexpr int leads_cut_contour = 481;

struct tpass_beside {
  tdrawing_object* path = nullptr;
  tpass kind = tpass::level;
  double room = 0;  // that the tool's centre keeps from the contour on this pass
};

// Not where the operator has given the points, has asked for less than no clearance, or has put the tool on the side of
// the material.
bool seeks_room(const tmilling_parameters& parameters);

// Where the leads of a pass would cut into a wall, the points move: square to its ends; on a closed contour to the
// middle of another element, where the contour then starts; and nearer to the wall where there is no room for the
// clearance. Where nothing helps, all stays and the operator is warned. The last pass is the one with the least space.
int find_room_for_leads(tmilling_job& job, tdrawing_object& contour, const twalls& walls,
                        std::span<const tpass_beside> passes);
// Only warns.
void check_leads(tmilling_job& job, const twalls& walls, std::span<const tpass_beside> passes);

// The operator has given the point, and lets a closed contour start next to it.
bool may_turn_to_entry(const tmilling_parameters& parameters);
// An offset starts where its contour does, which at an outer corner may be a whole arc away from the entry point. Where
// the leads would then cut into a wall, it starts next to the point.
int turn_to_entry(tmilling_job& job, const twalls& walls, const tpass_beside& pass);

}  // namespace kv
