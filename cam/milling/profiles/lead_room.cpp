#include "cam/milling/profiles/lead_room.hpp"

#include "cam/faults.hpp"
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

// Nothing where the leads can't be made.
std::optional<bool> leads_are_clear(const tmilling_parameters& p, const twalls& walls,
                                    std::span<const tpass_beside> passes, const std::optional<tpoint>& start) {
  const bool to_and_fro = p.contour_side == 0 && p.helix_wanted != 0;
  for (const tpass_beside& pass : passes) {
    const tmoves ends = ends_of(*pass.path, start);
    const auto forth = lead_ways(ends, p, pass.kind);
    const auto back = to_and_fro ? lead_ways(reversed_moves(ends), for_the_way_back(p), pass.kind) : tmoves{};
    if (!forth || !back) return {};
    if (!p.esptde && !is_tool_centre(p, pass.kind) && exit_keeps_compensation(ends, p, pass.kind)) return false;
    if (!walls.are_clear_of(*forth, pass.room) || !walls.are_clear_of(*back, pass.room)) return false;
  }
  return true;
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

}  // namespace

bool seeks_room(const tmilling_parameters& p) {
  const bool own_side = p.contour_side == 0 || (p.tcomp == cp_esq) == (p.contour_side == (p.matriz ? 1 : -1));
  return !p.esptde && p.folga >= 0 && is_side(p.tcomp) && own_side;
}

bool may_turn_to_entry(const tmilling_parameters& p) {
  return p.esptde && p.otient && p.contour_side != 0 && is_side(p.tcomp);
}

int turn_to_entry(tmilling_job& job, const twalls& walls, const tpass_beside& pass) {
  const tmilling_parameters& p = job.parameters;
  if (!is_closed_contour(*pass.path) || leads_are_clear(p, walls, {&pass, 1}, {}).value_or(true)) return 0;
  const double way = point_distance(p.entry_point, element_start_point(pass.path->elements().front()));
  if (way <= nearest_place(*pass.path, p.entry_point).distance + geo_tolerance) return 0;
  return start_contour_near(*pass.path, p.entry_point);
}

int find_room_for_leads(tmilling_job& job, tdrawing_object& contour, const twalls& walls,
                        std::span<const tpass_beside> passes) {
  tmilling_parameters p = job.parameters;
  if (passes.empty() || leads_are_clear(p, walls, passes, {}).value_or(true)) return 0;

  const bool closed = p.contour_side != 0;
  const tpass_beside& narrowest = passes.back();
  const double to_centre = is_tool_centre(p, narrowest.kind) ? 0 : p.vcomp;
  const std::vector<tstart> starts = starts_of(*narrowest.path, closed);
  constexpr int halvings = 7;
  for (int halving = 0; halving <= halvings; ++halving) {
    const double clearance = std::ldexp(p.folga, -halving), aside = to_side(p.tcomp, to_centre + clearance);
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
  // What is marked in the drawing is told first.
  if (job.warning == fault::arc_too_small_for_tool || job.warning == fault::inside_corner_too_small) return;
  if (!leads_are_clear(job.parameters, walls, passes, {}).value_or(true)) job.warning = leads_cut_contour;
}

}  // namespace kv
