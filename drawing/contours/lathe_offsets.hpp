#pragma once
// Offsets of turning profiles: allowances that differ from element to element, and widening along the spindle.
#include "drawing/document/document.hpp"

namespace kv {

// An element may carry its own distance: flag_fixed_offset tells so, its compensation value and its feed add up to it.
// Gives one to each segment and arc that has none: a where the element runs along y, b where it runs along x, and
// between them in between.
void set_directional_offsets(tdrawing_object& profile, double a, double b);
// Whether any element has its own distance.
bool has_flag80_element(const tdrawing_object& profile);

struct tprofile_offset {
  double default_distance = 0;         // of elements without their own
  bool use_compensation_value = true;  // else an own distance is the feed field alone
  bool negate = false;
  bool keep_level = false;  // on the profile's layer
};
// A new path "Trajetoria 2", each element at its distance, to the right of the direction of travel for a positive one.
// Smooth joints stay smooth; an arc between smooth joints takes the mean of its neighbours. Null, with geo_error 8,
// when the memory does not suffice.
tdrawing_object* offset_profile(tdocument& document, const tdrawing_object& profile, const tprofile_offset& offset);

struct taxial_offset {
  double distance = 0;         // of the offsets before and after
  double axial_shift = 0;      // along x; twice the distance is taken off it
  bool shift_falling = false;  // what runs downwards moves by -shift; else what runs upwards moves by +shift
  bool shift_back = false;
  bool offset_first = false, offset_back = false;
};
// A new path, "Trajetoria" or after an offset "Trajetoria 2", with its rising or falling stretches moved along x,
// connected again, and without the loops that this makes; its arcs are cut at their highest and lowest points. Null
// when nothing is left, or, with geo_error 8, when the memory does not suffice.
tdrawing_object* offset_path_clean(tdocument& document, tdrawing_object& profile, const taxial_offset& offset);

}  // namespace kv
