#include "cam/milling/profiles/lead_room.hpp"

#include "cam/milling/profiles/laid_out_passes.hpp"
#include "cam/paths/work_contours.hpp"
#include "drawing/kernel/closure.hpp"

#include <algorithm>
#include <cmath>
#include <functional>

namespace kv {

namespace {

// The first and the last move of a pass, of a closed one as if it started next to the point.
tmoves ends_of(const tdrawing_object& pass, const std::optional<tpoint>& start) {
  tmoves ends{pass.elements().front(), pass.elements().back()};
  const tnearest_place place = start ? nearest_place(pass, *start) : tnearest_place{};
  if (place.element_index == 0) return ends;
  ends.assign(2, pass.get_element(place.element_index));
  start_element_at(ends.front(), place.point);
  end_element_at(ends.back(), place.point);
  return ends;
}

// On passes to and fro those of the way back, too. None where they can't be made.
std::optional<tmoves> all_lead_ways(const tmilling_parameters& p, const tmoves& ends, tpass kind) {
  std::optional<tmoves> ways = lead_ways(ends, p, kind);
  if (!ways || p.contour_side != 0 || p.helix_wanted == 0) return ways;
  const std::optional<tmoves> back = lead_ways(reversed_moves(ends), for_the_way_back(p), kind);
  if (!back) return {};
  ways->insert(ways->end(), back->begin(), back->end());
  return ways;
}

// Nothing where the leads can't be made.
std::optional<bool> leads_are_clear(const tmilling_parameters& p, const twalls& walls,
                                    std::span<const tpass_beside> passes, const std::optional<tpoint>& start) {
  for (const tpass_beside& pass : passes) {
    const tmoves ends = ends_of(*pass.path, start);
    const std::optional<tmoves> ways = all_lead_ways(p, ends, pass.kind);
    if (!ways) return {};
    const bool compensated = is_side(p.tcomp) && !is_tool_centre(p, pass.kind);
    if (!p.esptde && compensated && exit_keeps_compensation(ends, p, pass.kind)) return false;
    if (!walls.are_clear_of(*ways, pass.room)) return false;
  }
  return true;
}

bool leads_cut_neighbour(const tmilling_job& job, const tpass_beside& pass) {
  if (job.neighbours.empty()) return false;
  const auto ways = all_lead_ways(job.parameters, ends_of(*pass.path, {}), pass.kind);
  return ways && std::ranges::any_of(job.neighbours, [&](const tdrawing_object* neighbour) {
           const auto is_far = [&](const telement& way) {
             return boxes_disjoint(widened(element_bounds(way), pass.room), neighbour->bounds());
           };
           return !std::ranges::all_of(*ways, is_far) && !twalls(moves_of(*neighbour)).are_clear_of(*ways, pass.room);
         });
}

tmoves longest_elements(const tdrawing_object& pass) {
  constexpr std::size_t most = 24;
  tmoves elements = moves_of(pass);
  std::ranges::stable_sort(elements, std::greater(), [](const telement& e) { return std::round(element_length(e)); });
  elements.resize(std::min(elements.size(), most));
  return elements;
}

struct tstart {
  tmoves ends;
  bool moved = false;
};

// Those that are worth a try, the present one first. At an outer corner it needs no more than a way out of its own:
// a control lets go of its compensation square to the last element, and would cut the corner off towards the entry.
std::vector<tstart> starts_of(const tdrawing_object& pass, bool closed) {
  std::vector<tstart> starts{{ends_of(pass, {})}};
  if (!closed) return starts;
  for (const telement& element : longest_elements(pass))
    starts.push_back({ends_of(pass, element_midpoint(element)), true});
  return starts;
}

tpoint beside_start(const telement& move, double to_the_right) {
  return point_at(element_start_point(move), to_the_right, element_end_angle(move, false) - pi / 2);
}

// In the order in which they are tried. Where a lead has no length, the point goes farther away before it comes nearer.
std::vector<double> clearances_of(const tmilling_parameters& p, bool leads_have_length) {
  constexpr int halvings = 7;
  std::vector<double> clearances{p.folga};
  if (!leads_have_length) clearances.push_back(p.folga + p.diam / 4);
  for (int halving = 1; halving <= halvings; ++halving) clearances.push_back(std::ldexp(p.folga, -halving));
  return clearances;
}

}  // namespace

tipo_compen milled_side(const tmilling_parameters& p) {
  if (p.contour_side == 0) return p.tcomp;
  return p.contour_side == (p.matriz ? 1 : -1) ? cp_esq : cp_dir;
}

bool runs_beside_wall(const tmilling_parameters& p) { return is_side(p.tcomp) && p.tcomp == milled_side(p); }

twalls walls_beside(const tmilling_parameters& p, const tmoves& contour) {
  if (!is_side(p.tcomp)) return twalls(tmoves{});
  return p.contour_side != 0 ? twalls(contour) : twalls::with_sides(contour);
}

bool seeks_room(const tmilling_parameters& p) {
  const bool on_contour = !is_side(p.tcomp) && p.contour_side != 0;
  return !p.esptde && p.folga >= 0 && (on_contour || runs_beside_wall(p));
}

int find_room_for_leads(tmilling_job& job, tdrawing_object& contour, const twalls& walls,
                        std::span<const tpass_beside> passes) {
  tmilling_parameters p = job.parameters;
  if (passes.empty()) return 0;
  const std::optional<bool> are_clear = leads_are_clear(p, walls, passes, {});
  if (are_clear.value_or(false)) return 0;

  const bool closed = p.contour_side != 0;
  const tpass_beside& narrowest = passes.back();
  const double to_centre = is_tool_centre(p, narrowest.kind) ? 0 : p.diam / 2;
  const std::vector<tstart> starts = starts_of(*narrowest.path, closed);
  for (const double clearance : clearances_of(p, are_clear.has_value())) {
    const double aside = to_side(milled_side(p), to_centre + clearance);
    for (const auto& [ends, moved] : starts) {
      p.entry_point = beside_start(ends.front(), aside);
      p.exit_point = moved ? p.entry_point : beside_start(reversed_moves(ends).front(), -aside);
      if (closed && walls.too_near(point_element(p.entry_point), narrowest.room + clearance)) continue;
      const std::optional<tpoint> start = moved ? std::optional(p.entry_point) : std::nullopt;
      if (!leads_are_clear(p, walls, passes, start).value_or(false)) continue;
      job.parameters = p;
      return moved ? start_contour_near(contour, p.entry_point) : 0;
    }
  }
  check_leads(job, walls, passes);
  return 0;
}

void check_leads(tmilling_job& job, const twalls& walls, std::span<const tpass_beside> passes) {
  if (!leads_are_clear(job.parameters, walls, passes, {}).value_or(true)) job.warnings.add(leads_cut_contour);
}

int settle_given_points(tmilling_job& job, const twalls& walls, const tpass_beside& pass) {
  const tmilling_parameters& p = job.parameters;
  if (!leads_are_clear(p, walls, {&pass, 1}, {}).value_or(true)) {
    const double way = point_distance(p.entry_point, element_start_point(pass.path->elements().front()));
    if (p.otient && is_closed_contour(*pass.path) &&
        way > nearest_place(*pass.path, p.entry_point).distance + geo_tolerance)
      if (const int error = start_contour_near(*pass.path, p.entry_point)) return error;
    if (runs_beside_wall(p)) check_leads(job, walls, {&pass, 1});
  }
  if (leads_cut_neighbour(job, pass)) job.warnings.add(leads_cut_contour);
  return 0;
}

}  // namespace kv
