#pragma once
// Closed contours that start at one point are cut as a collar: a straight one, with an inclined one above or below it.
#include "post/engine/sequence_reader.hpp"

#include <map>

namespace kv {

// The control numbers the members of a collar from the top, and its kinds the same way: by the inclined member that
// comes with the straight one, or 3 for both.
enum tcollar_slot { upper_slot = 1, straight_slot, lower_slot };
enum tcollar_type { with_upper = 1, with_lower, with_both };

struct tcollar_member {
  int group = 0;  // from 1
  tcollar_type type = with_both;
  tcollar_slot slot = straight_slot;
  double upper_thickness = 0;  // of the group's upper member
};

// By the number of the operation, from 1. Reads the sequence to its end, and refuses what makes no collar.
std::map<int, tcollar_member> detect_collars(tsequence_reader& sequence);

}  // namespace kv
