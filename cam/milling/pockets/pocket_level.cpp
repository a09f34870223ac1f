#include "cam/milling/pockets/pocket_level.hpp"

#include "cam/faults.hpp"
#include "cam/milling/pockets/raster_pocket.hpp"
#include "cam/paths/ways_down.hpp"

#include <cmath>

namespace kv {

namespace {

tassembled assembled_pocket(std::span<tdrawing_object* const> contours, const tmilling_parameters& parameters) {
  return assemble_toolpath(contours, {.start = parameters.entry_point,
                                      .first_offset = parameters.diam / 2 + parameters.profile_allowance,
                                      .step = parameters.passe,
                                      .link_radius = parameters.Raio_Arred,
                                      .tool_radius = parameters.diam / 2,
                                      .keep_first_contour = parameters.extref,
                                      .keep_other_contours = parameters.intref,
                                      .fixed_direction = true,
                                      .reverse_direction = parameters.sentho,
                                      .start_on_contour = parameters.ptinde,
                                      .search_ramp = parameters.ramp_entry,
                                      .whole_rings = parameters.forade,
                                      .smooth_links = parameters.Desb_Arred,
                                      .round_first_rings = parameters.Arred_ExtIlha});
}

}  // namespace

tassembled pocket_level(tdocument& scratch, std::span<tdrawing_object* const> contours,
                        const tmilling_parameters& parameters) {
  return parameters.desbco ? assembled_pocket(contours, parameters) : raster_pocket(scratch, contours, parameters);
}

int begin_ramps_clear(tassembled& level, const tmoves& above, double depth, const tmilling_parameters& parameters) {
  if (!level.ramp_room) return 0;
  const double ramp_length = depth / std::tan(parameters.angram);
  const bool all = begin_ramps_clear(level.path, above, *level.ramp_room, parameters.diam / 2, ramp_length);
  return all ? 0 : fault::plunges_into_material;
}

}  // namespace kv
