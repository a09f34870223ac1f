#include "cam/wire/support.hpp"

#include "cam/wire/chain.hpp"
#include "common/geometry/lines.hpp"

#include <algorithm>

namespace kv {

namespace {

double distance_from(const tpoint& point, const telement& move) {
  return (move.kind() == accir ? nearest_on_arc(point, move.arc()) : nearest_on_segment(point, move.segment()))
      .distance;
}

bool loses_support(const tdrawing_object& object) {
  const std::span<const telement> moves = object.elements();
  const auto stop = std::ranges::find(moves, trpon, &telement::kind);
  if (stop == moves.end()) return false;
  double asked = 0, left = 1e37;
  for (auto move = stop + 1; move != moves.end(); ++move)
    if (!is_lead(*move)) asked += element_length(*move);
  for (auto move = moves.begin(); move != stop && is_lead(*move); ++move)
    left = std::min(left, distance_from(stop->point(), *move));
  return left < asked / 2 - geo_tolerance;
}

}  // namespace

int check_support(tdrawing_object& path) {
  const twire_chain chain = wire_chain_of(path);
  const tedm_op_params& p = chain.parameters;
  if (chain.error != 0 || p.closure == 0 || p.kind == ue_pock || p.technology.no_core) return 0;
  return loses_support(*chain.path) || loses_support(*chain.second) ? support_cut_away : 0;
}

}  // namespace kv
