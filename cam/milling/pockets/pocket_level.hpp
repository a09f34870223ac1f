#pragma once
// One level of a pocket or a facing, in rings or in parallel passes.
#include "cam/rings/assemble_toolpath.hpp"
#include "common/records/milling_parameters.hpp"
#include "drawing/document/document.hpp"

#include <optional>
#include <span>

namespace kv {

struct tpocket_level : tassembled {
  // For the ramps, where the path begins beside its area: above all in an arm that rounding has closed.
  std::optional<tarea> wider = {};
};
// Of closed contours, the boundary first.
tpocket_level pocket_level(tdocument& scratch, std::span<tdrawing_object* const> contours,
                           const tmilling_parameters& parameters);

}  // namespace kv
