#pragma once
// One level of a pocket or a facing, in rings or in parallel passes.
#include "cam/rings/assemble_toolpath.hpp"
#include "common/records/milling_parameters.hpp"
#include "drawing/document/document.hpp"

#include <span>

namespace kv {

// Of closed contours, the boundary first. With ramp_entry the path begins with a ramp record.
tassembled pocket_level(tdocument& scratch, std::span<tdrawing_object* const> contours,
                        const tmilling_parameters& parameters);

// Ramp records that would lead the next pass down from what the level above has left get another way. 0, or
// plunges_into_material where one has none.
int begin_ramps_clear(tassembled& level, const tmoves& above, double depth, const tmilling_parameters& parameters);

}  // namespace kv
