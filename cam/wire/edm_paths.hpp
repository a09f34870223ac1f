#pragma once
// Contours of the drawing become the path of a wire: a profile, an inclined cut, two profiles or a pocket.
#include "cam/warnings.hpp"
#include "cam/wire/chain.hpp"

namespace kv {

struct twire_order {
  tedm_op_params parameters;  // the technology comes later
  std::string name;
  // Of the path and of its second object: top and bottom, or nominal and inclined. Two profiles have their own.
  double plane = 0, second_plane = 0;
  double mark_radius = 2;  // the least of circles that mark a problem
};

struct twire_result {
  tdrawing_object* path = nullptr;
  int error = 0;
  twarnings warnings;
};

// Adds the chain, selected. After an error the drawing is as before, but for problem marks. Only
// two profiles take a second contour; they follow the ties that the drawing has between the two.
twire_result edm_paths(tdocument& drawing, const twire_order& order, const tdrawing_object& contour,
                       const tdrawing_object* second_contour = nullptr);

}  // namespace kv
