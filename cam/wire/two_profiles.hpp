#pragma once
// Two contours at different heights, cut at once: each move of one needs its twin on the other.
#include "cam/wire/chain.hpp"

namespace kv {

// A corner of the path's contour that the wire passes together with one of the second contour.
struct ttie {
  tpoint on_path, on_second;
};
// Those that the operator has drawn into a tie object.
std::vector<ttie> ties_of(const tdrawing_object& tie_object, bool path_is_higher);

struct tsynchronised {
  // 351 for a tie that is at no end of a move or crosses another, 350 for two at the same end, 8 for too many chords.
  int error = 0;
  std::vector<tpoint> corners_apart;  // of the path: see corners_cut_apart
};
// Splits moves until both contours have as many, in equal shares of the ways between the ties. Closed contours start at
// the first tie.
tsynchronised edm_sync_profiles(twire_moves& moves, std::span<const ttie> ties, const tedm_op_params& parameters,
                                double height_between);

}  // namespace kv
