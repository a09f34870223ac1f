#pragma once
// Machinings that don't fit the zero of their program, its bar or their order, as far as their own data tell it.
#include "cam/sequences/sequence_writer.hpp"
#include "drawing/document/document.hpp"

#include <span>
#include <vector>

namespace kv {

// Of all that come until the part is turned round, in their order, with sound parameters. The zero is in the drawing's
// coordinates; a bar that isn't known has the radius 0.
//   509  radii, diameters or a face that don't fit the zero     515  a limit that is smaller than the bar
//   514  a roughing that comes behind its finishing
std::vector<tsequence_warning> find_misfits(std::span<const tdrawing_object* const> machinings, const tpoint& zero,
                                            double bar_radius);

}  // namespace kv
